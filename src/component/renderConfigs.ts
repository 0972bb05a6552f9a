import { Config } from '../core/class/Config';
import { Configurator } from '../core/class/Configurator';
import type { AnyClass, ClassBody, Method } from '../core/class/types';
import type { Component } from './Component';

/** Stages of rendering that options may wait for. */
const phases = { beforeRenderConfig: 1, renderConfig: 3 } as const;

const setters = new Map<string, Method>();

/** A setter that keeps its value until rendering has come to a phase. */
export function makeRenderSetter(config: Config, phase: number): Method {
  const key = `${config.name}:${phase}`;
  let setter = setters.get(key);
  if (!setter) {
    const { name } = config;
    setter = function (this: Component, value: unknown) {
      if (this._renderState >= phase) {
        return config.setter.call(this, value);
      }
      this.renderConfigs ??= {};
      this.renderConfigs[phase] ??= {};
      if (!(name in this.renderConfigs[phase])) {
        this.renderConfigs[phase][name] = (this as any)[name];
      }
      (this as any)[name] = value;
      return this;
    };
    setters.set(key, setter);
  }
  return setter;
}

/** Makes options of the render blocks in a class body. */
export function processRenderConfig(cls: AnyClass, body: ClassBody): void {
  for (const [block, phase] of Object.entries(phases)) {
    const values = body[block];
    if (values) {
      delete body[block];
      delete cls.prototype[block];
      Configurator.of(cls).add(values);
      for (const name of Object.keys(values)) {
        const config = Config.get(name);
        if (cls.prototype[config.names.set] === config.setter) {
          Object.defineProperty(cls.prototype, config.names.set, {
            value: makeRenderSetter(config, phase),
            writable: true,
            configurable: true,
          });
        }
      }
    }
  }
}

/** Sets what has waited for the phase that rendering is in: hooks see the change from the value before. */
export function flushRenderConfigs(component: any): void {
  if (!component.renderConfigs) {
    return;
  }
  for (const phase of Object.keys(component.renderConfigs).map(Number)) {
    if (phase <= component._renderState) {
      const former = component.renderConfigs[phase];
      delete component.renderConfigs[phase];
      const values: Record<string, unknown> = {};
      for (const name of Object.keys(former)) {
        values[name] = component[name];
        component[name] = former[name];
      }
      component.setConfig(values);
    }
  }
}
