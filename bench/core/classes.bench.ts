import { define, Observable } from '../../src/core';
import type { AnyClass } from '../../src/core/class/types';
import { compare, retained } from '../compare';

const count = 20_000;
const names = Array.from({ length: 30 }, (_, i) => `option${i}`);

// Five levels with six options each, beside plain classes that assign the same properties.
let Ours: AnyClass = define(null, {});
let Plain: any = class {};
for (let level = 0; level < 5; level++) {
  const own = names.slice(level * 6, level * 6 + 6);
  Ours = define(null, { extend: Ours, config: Object.fromEntries(own.map((name, i) => [name, i])) });
  const Parent = Plain;
  const assign = new Function(
    'given',
    own.map((name, i) => `this._${name} = given.${name} === undefined ? ${i} : given.${name};`).join(''),
  );
  Plain = class extends Parent {
    constructor(given: object) {
      super(given);
      assign.call(this, given);
    }
  };
}
const given = Object.fromEntries(names.filter((_, i) => i % 6 === 0).map((name) => [name, 'x']));

compare('create and destroy 20,000 instances', {
  ours() {
    for (let i = 0; i < count; i++) {
      new Ours(given).destroy();
    }
  },
  reference() {
    for (let i = 0; i < count; i++) {
      new Plain(given);
    }
  },
  aim: 3,
});
const fill = (Class: any) => () => Array.from({ length: count }, () => new Class(given));
console.log(
  `  held by 20,000: ${retained(fill(Ours)).toFixed()} KB, by hand ${retained(fill(Plain)).toFixed()} KB`,
);

for (const listeners of [0, 1, 3]) {
  const source = new Observable();
  const calls: ((value: number) => void)[] = [];
  let total = 0;
  for (let i = 0; i < listeners; i++) {
    const add = (value: number) => {
      total += value + i;
    };
    source.on('change', add);
    calls.push(add);
  }
  compare(`fire 200,000 events with ${listeners} listeners`, {
    ours() {
      for (let i = 0; i < 200_000; i++) {
        source.fireEvent('change', i);
      }
    },
    reference() {
      for (let i = 0; i < 200_000; i++) {
        for (const call of calls) {
          call(i);
        }
      }
    },
    aim: 2,
  });
  console.assert(total >= 0);
}
