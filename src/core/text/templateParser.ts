/*
 * Turns a template's text into a tree of nodes. One pass over the markup keeps a stack of open
 * tags: text, slots and code go into the list of the innermost one, while openTag pushes a new
 * entry or swaps the top one for its next branch. The stack must be back at its root entry when
 * the text ends. With formats off, a second walk through the tree cuts slots with colons in their
 * names out of the text pieces.
 */
import { raise } from '../lang';
import { htmlDecode } from '../StringUtil';

/** The pieces that a template's text consists of. */
export type TemplateNode =
  | { type: 'text'; text: string }
  | { type: 'slot'; path: string; formatter?: string; args?: string }
  | { type: 'expression'; code: string }
  | { type: 'statements'; code: string }
  | { type: 'if'; branches: { condition: string | null; nodes: TemplateNode[] }[] }
  | { type: 'for'; path: string; between: string; nodes: TemplateNode[] }
  | { type: 'foreach'; path: string; between: string; nodes: TemplateNode[] };

/** Tags, statement blocks, expressions and value slots, in this order of preference. */
const markup =
  /<tpl\b((?:"[^"]*"|'[^']*'|[^>"'])*)>|<\/tpl>|\{%([\s\S]*?)%\}|\{\[([\s\S]*?)\]\}|\{([\p{ID_Continue}$.-]+|\.|\$)(?::([\w.]+)(?:\(((?:"[^"]*"|'[^']*'|[^)"'])*)\))?)?\}/gu;
const plainSlot = /\{([\p{ID_Continue}$:.-]+|\.|\$)\}/gu;

/**
 * Only the root entry has no node. The list is the very array that the node or its latest branch
 * holds, so pushing to it fills the tree.
 */
interface Open {
  node?: TemplateNode;
  nodes: TemplateNode[];
}

export interface ParseOptions {
  disableFormats?: boolean;
  /** Whether tags and code count; the simple form of templates knows only slots. */
  tags?: boolean;
}

export function parseTemplate(text: string, { disableFormats, tags = true }: ParseOptions): TemplateNode[] {
  const open: Open[] = [{ nodes: [] }];
  const top = () => open[open.length - 1] as Open;
  let end = 0;
  const addText = (piece: string) => {
    if (piece) {
      top().nodes.push({ type: 'text', text: piece });
    }
  };

  for (const match of text.matchAll(markup)) {
    const [whole, attributes, statements, expression, path, formatter, args] = match;
    const isSlot = path !== undefined;
    if (isSlot && disableFormats && formatter) {
      // Leaving `end` where it is makes the skipped markup part of the next text piece. With
      // {a:b}, withColonSlots later finds the slot "a:b" in that text.
      continue;
    }
    if (!isSlot && !tags) {
      continue;
    }
    addText(text.slice(end, match.index));
    end = match.index + whole.length;
    if (attributes !== undefined) {
      openTag(attributes, open, text);
    } else if (statements !== undefined) {
      top().nodes.push({ type: 'statements', code: statements });
    } else if (expression !== undefined) {
      top().nodes.push({ type: 'expression', code: expression });
    } else if (isSlot) {
      top().nodes.push({ type: 'slot', path, formatter, args });
    } else if (open.length > 1) {
      // One closing tag ends an if with all its branches, because an else has replaced the entry
      // on the stack instead of adding one.
      open.pop();
    } else {
      raise(`A closing tpl tag without an opening one: ${text}`);
    }
  }
  addText(text.slice(end));
  if (open.length > 1) {
    raise(`A tpl tag is not closed: ${text}`);
  }
  const nodes = top().nodes;
  return disableFormats ? withColonSlots(nodes) : nodes;
}

/** Where formatters are off, a colon is part of a slot's name. */
function withColonSlots(nodes: TemplateNode[]): TemplateNode[] {
  return nodes.flatMap((node) => {
    if (node.type === 'if') {
      const branches = node.branches.map((branch) => ({ ...branch, nodes: withColonSlots(branch.nodes) }));
      return { ...node, branches };
    }
    if ('nodes' in node) {
      return { ...node, nodes: withColonSlots(node.nodes) };
    }
    // Splitting by an expression with one group puts the names at odd indexes: a{b:c}d gives a,
    // b:c and d. Empty pieces around slots are dropped.
    return node.type === 'text'
      ? node.text
          .split(plainSlot)
          .map(
            (piece, index): TemplateNode =>
              index % 2 ? { type: 'slot', path: piece } : { type: 'text', text: piece },
          )
          .filter((piece) => piece.type !== 'text' || piece.text)
      : node;
  });
}

function readAttributes(text: string): Record<string, string> {
  const found: Record<string, string> = {};
  for (const [, name, double, single] of text.matchAll(/([\w-]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'))?/g)) {
    // A name without a value is kept with an empty string, so that openTag can find a bare else by
    // its key.
    found[name as string] = htmlDecode(double ?? single ?? '');
  }
  return found;
}

function openTag(attributes: string, open: Open[], text: string): void {
  const { between = '', ...attribute } = readAttributes(attributes);
  const top = open[open.length - 1] as Open;
  if ('else' in attribute || 'elseif' in attribute) {
    if (top.node?.type !== 'if') {
      raise(`A tpl else without an if: ${text}`);
    }
    const nodes: TemplateNode[] = [];
    // Null marks the plain else. An else that carries an if attribute gets that as its condition,
    // just like an elseif.
    const condition = attribute.elseif ?? attribute.if ?? null;
    (top.node as { branches: object[] }).branches.push({ condition, nodes });
    // The new entry keeps the same if node, so a further else finds it, while content from here on
    // goes to the new branch.
    open[open.length - 1] = { node: top.node, nodes };
    return;
  }
  const nodes: TemplateNode[] = [];
  let node: TemplateNode;
  if (attribute.for !== undefined) {
    node = { type: 'for', path: attribute.for, between, nodes };
  } else if (attribute.foreach !== undefined) {
    node = { type: 'foreach', path: attribute.foreach, between, nodes };
  } else if (attribute.if !== undefined) {
    node = { type: 'if', branches: [{ condition: attribute.if, nodes }] };
  } else {
    raise(`A tpl tag needs "if", "for" or "foreach": ${text}`);
  }
  top.nodes.push(node);
  open.push({ node, nodes });
}
