/** Adds classes to a node, or removes them, without a wrapper for each of thousands. */
export function markNode(node: Element, classes: string, on: boolean): void {
  for (const name of classes.split(' ')) {
    if (name) {
      node.classList.toggle(name, on);
    }
  }
}
