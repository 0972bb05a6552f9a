import { define, instanceOf } from '../core/class/define';
import { MixedCollection } from '../core/collection/MixedCollection';
import type { Key } from '../core/collection/types';
import type { Checkbox } from './field/Checkbox';
import type { Radio } from './field/Radio';

type FormId = string | null | undefined;

/** Knows boxes by their names: those of one name and one form belong together. */
class BoxManager<Box extends Checkbox> extends MixedCollection<Box> {
  static {
    define(this, null, {});
  }

  declare private boxes: Map<string, Set<Box>>;
  /** The names under which they stand there. */
  declare private names: Map<Box, string>;

  override construct(): void {
    super.construct();
    this.boxes = new Map();
    this.names = new Map();
  }

  override insert(index: number, keyOrBox: any, given?: Box): Box {
    const box = super.insert(index, keyOrBox, given);
    this.file(box);
    return box;
  }

  override removeAtKey(key: Key): Box | false {
    const box = super.removeAtKey(key);
    if (box) {
      this.unfile(box);
    }
    return box;
  }

  /** Files a box under the name that it has now. */
  file(box: Box): void {
    const name = box.getGroupName();
    if (name !== this.names.get(box)) {
      this.unfile(box);
      if (name) {
        this.names.set(box, name);
        this.boxes.set(name, (this.boxes.get(name) ?? new Set()).add(box));
      }
    }
  }

  private unfile(box: Box): void {
    const name = this.names.get(box);
    if (name !== undefined) {
      const boxes = this.boxes.get(name) as Set<Box>;
      this.names.delete(box);
      boxes.delete(box);
      if (!boxes.size) {
        this.boxes.delete(name);
      }
    }
  }

  /** The boxes of a name in a form. Those outside of any form belong together, too. */
  find(name: string | null | undefined, formId: FormId): Box[] {
    const boxes = name ? this.boxes.get(name) : undefined;
    return boxes ? [...boxes].filter((box) => (box.getFormId() ?? null) === (formId ?? null)) : [];
  }

  /** The same as a collection. */
  getByName(name: string, formId?: FormId): MixedCollection<Box> {
    return collect(this.find(name, formId));
  }
}

function collect<Box extends Checkbox>(boxes: readonly Box[]): MixedCollection<Box> {
  const collection = new MixedCollection<Box>();
  collection.addAll(boxes);
  return collection;
}

class CheckboxManagerClass extends BoxManager<Checkbox> {
  static {
    define(this, 'Dova.form.CheckboxManager', { singleton: true });
  }
}

class RadioManagerClass extends BoxManager<Radio> {
  static {
    define(this, 'Dova.form.RadioManager', { singleton: true });
  }

  /** The chosen one, or null. */
  getChecked(name: string, formId?: FormId): Radio | null {
    return this.find(name, formId).find((radio) => radio.getValue()) ?? null;
  }

  getWithValue(name: string, value: unknown, formId?: FormId): MixedCollection<Radio> {
    return collect(this.find(name, formId).filter(({ inputValue }) => String(inputValue) === String(value)));
  }
}

/** All check boxes of the page. */
export const CheckboxManager = instanceOf(CheckboxManagerClass);
/** All radio buttons of the page. */
export const RadioManager = instanceOf(RadioManagerClass);
