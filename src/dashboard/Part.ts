import { Identifiable } from '../component/Identifiable';
import { Base } from '../core/class/Base';
import { define } from '../core/class/define';
import { Factoryable } from '../core/class/Factoryable';
import { ObjectTemplate } from '../core/text/ObjectTemplate';
import type { ViewRecord } from './arrangement';
import type { Dashboard } from './Dashboard';
import type { DashboardPanel } from './DashboardPanel';

export interface PartOptions {
  id: string;
  /** Key of the part's class: "part" for the plain one. */
  type: string;
  dashboard: Dashboard;
  /** The config of a view, with slots for what its record says: `{ title: '{title}' }`. */
  viewTemplate: object;
  /** The properties whose braces aren't slots: only `bind`, unless others are named. */
  viewTemplateOptions: { excludeProperties?: readonly string[] | Record<string, unknown> };
}

export interface Part extends Identifiable {
  getDashboard(): Dashboard;
  setDashboard(dashboard: Dashboard): this;
  getViewTemplate(): ObjectTemplate;
  setViewTemplate(template: object): this;
}

/** Makes the views of one kind, from small records that can be saved. */
export class Part extends Base {
  static {
    define(this, 'Dova.dashboard.Part', {
      alias: 'part.part',
      mixins: { factoryable: Factoryable, identifiable: Identifiable },
      factoryConfig: { type: 'part', defaultType: 'part' },
      config: {
        dashboard: null,
        viewTemplate: {
          collapsed: '{collapsed}',
          columnIndex: '{columnIndex}',
          id: '{id}',
          title: '{title}',
          height: '{height}',
        },
      },
      viewTemplateOptions: { excludeProperties: { bind: 1 } },
    });
  }

  declare static create: (config: Partial<PartOptions> & Record<string, any>) => Part;

  declare id: string;
  declare viewTemplateOptions: PartOptions['viewTemplateOptions'];

  constructor(options?: Partial<PartOptions>) {
    super(options);
  }

  override construct(config?: any): void {
    const { id, viewTemplateOptions = this.viewTemplateOptions } = config ?? {};
    Object.assign(this, { id, viewTemplateOptions });
    super.construct(config);
  }

  applyViewTemplate(template: object): ObjectTemplate {
    return ObjectTemplate.create(template, this.viewTemplateOptions);
  }

  /** For parts that ask people what the view is to show. They call back with what the view's record is to hold. */
  displayForm(
    _view: DashboardPanel | null,
    _current: object | null,
    callback: (this: any, config: Partial<ViewRecord> | null) => void,
    scope?: any,
  ): void {
    callback.call(scope ?? this, {});
  }

  createView(config: ViewRecord): Record<string, any> {
    const values = Object.entries(this.getViewTemplate().apply(config));
    return {
      ...Object.fromEntries(values.filter(([, value]) => value !== undefined)),
      dashboard: this.getDashboard(),
      part: this,
      partConfig: config,
    };
  }
}
