const nameOf = ({ itemId, isSplitter, wtype }: any) => (isSplitter ? '|' : (itemId ?? wtype));

/**
 * A view as text: each visible component with its place in the view and its size, those inside it below.
 *
 *     north 0,0 600x40
 *     center 0,40 600x360
 */
export function outline(view: any, depth = 0, origin = view.el.dom.getBoundingClientRect()): string {
  const items: any[] = [...(view.dockedItems?.items ?? []), ...(view.items?.items ?? [])];
  return items
    .filter((item) => item.rendered && !item.hidden)
    .flatMap((item) => {
      const { left, top, width, height } = item.el.dom.getBoundingClientRect();
      const [x, y] = [Math.round(left - origin.left), Math.round(top - origin.top)];
      const line = `${'  '.repeat(depth)}${nameOf(item)} ${x},${y} ${Math.round(width)}x${Math.round(height)}`;
      return [line, outline(item, depth + 1, origin)].filter(Boolean);
    })
    .join('\n');
}
