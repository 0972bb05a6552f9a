import { isMistyped } from '../spelling';
import type { Binding } from './Binding';

const told = new WeakSet<Binding>();

/** Warns of a binding to a name that looks like another one mistyped. Any other name may still get its value later. */
export function checkNames(binding: Binding): void {
  const names = binding.owner.getNames();
  for (const token of told.has(binding) ? [] : binding.tokens) {
    const [name = ''] = token.split('.');
    const meant = names.includes(name) ? undefined : names.find((each) => isMistyped(name, each));
    if (meant) {
      told.add(binding);
      console.warn(
        `The binding ${binding.name} reads "${name}", which isn't there. Is "${meant}" what you mean?`,
      );
    }
  }
}
