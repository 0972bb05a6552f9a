/** What the check box of a node says. Nodes without a value have none; 1 stands for a node with some checked below. */
export type CheckValue = boolean | 1 | null | undefined;

interface Checkable {
  data: { checked?: unknown };
}

/** What the boxes of nodes mean for the node above them, which gets the value `partial` when they differ. */
export function combineChecks(children: readonly Checkable[], partial: false | 1): boolean | 1 {
  let isSomeChecked = false;
  let isSomeUnchecked = false;
  for (const { data } of children) {
    isSomeChecked ||= !!data.checked;
    isSomeUnchecked ||= !data.checked || data.checked === 1;
    if (isSomeChecked && isSomeUnchecked) {
      return partial;
    }
  }
  return isSomeChecked;
}
