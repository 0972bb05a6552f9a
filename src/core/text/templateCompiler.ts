import { isIterable, raise } from '../lang';
import { htmlEncode } from '../StringUtil';
import { builtIns, type Evaluate, type FreeNames, parseExpression, type Scope } from './expressions';
import { Format, makesMarkup } from './Format';
import { readArguments } from './literals';
import type { TemplateNode } from './templateParser';

/** Appends the output of a template, or of one piece of it. */
export type Render = (scope: Scope) => void;

/** A piece that only generated code can do. */
class NeedsCode extends Error {}

/**
 * Compiles a template to a function. Templates with statement blocks, or with expressions beyond the evaluator's,
 * become generated code; all others work under page policies that forbid that.
 */
export function compileTemplate(nodes: TemplateNode[], definitions: string, strict: boolean): Render {
  if (!definitions) {
    try {
      return renderAll(nodes, strict);
    } catch (error) {
      if (!(error instanceof NeedsCode)) {
        throw error;
      }
    }
  }
  return generate(nodes, definitions, strict);
}

function renderAll(nodes: TemplateNode[], strict: boolean): Render {
  const renders = nodes.map((node) => renderNode(node, strict));
  const [first, second] = renders;
  if (!first) {
    return () => {};
  }
  if (!second) {
    return first;
  }
  return (scope) => {
    for (let i = 0; i < renders.length; i++) {
      (renders[i] as Render)(scope);
    }
  };
}

function evaluator(code: string, freeNames: FreeNames): Evaluate {
  const evaluate = parseExpression(code, freeNames);
  if (!evaluate) {
    throw new NeedsCode();
  }
  return evaluate;
}

function renderNode(node: TemplateNode, strict: boolean): Render {
  switch (node.type) {
    case 'text': {
      const { text } = node;
      return (scope) => {
        scope.out.push(text);
      };
    }
    case 'slot':
      return renderSlot(node, strict);
    case 'expression': {
      const evaluate = evaluator(node.code, 'page');
      return (scope) => {
        scope.out.push(evaluate(scope));
      };
    }
    case 'if': {
      const branches = node.branches.map(({ condition, nodes }) => ({
        test: condition === null ? () => true : evaluator(condition, 'values'),
        render: renderAll(nodes, strict),
      }));
      return (scope) => {
        for (const { test, render } of branches) {
          if (test(scope)) {
            render(scope);
            return;
          }
        }
      };
    }
    case 'for':
    case 'foreach': {
      const list = pathReader(node.path, strict);
      const render = renderAll(node.nodes, strict);
      const loop = node.type === 'for' ? eachItem : eachMember;
      return (scope) => loop(scope, list(scope), node.between, render);
    }
    default:
      throw new NeedsCode();
  }
}

/** What a loop runs over: a value that is no list counts as a list of one, an empty one as none. */
function itemsOf(list: unknown): ArrayLike<unknown> {
  if (isIterable(list)) {
    return list;
  }
  return list == null || list === false || list === '' ? [] : [list];
}

function eachItem(scope: Scope, list: unknown, between: string, render: Render): void {
  const items = itemsOf(list);
  loop(scope, items.length, between, render, (index) => {
    scope.values = items[index];
  });
}

/** Runs the body for each member of an object, or for each item of a list with its index as the name. */
function eachMember(scope: Scope, object: any, between: string, render: Render): void {
  const names = object == null ? [] : Object.keys(object);
  loop(scope, names.length, between, render, (index) => {
    scope.key = names[index] as string;
    scope.values = object[scope.key];
  });
}

function loop(
  scope: Scope,
  count: number,
  between: string,
  render: Render,
  select: (index: number) => void,
): void {
  const { values, parent, xindex, xcount, key } = scope;
  for (let i = 0; i < count; i++) {
    if (i && between) {
      scope.out.push(between);
    }
    scope.parent = values;
    scope.xindex = i + 1;
    scope.xcount = count;
    select(i);
    render(scope);
  }
  Object.assign(scope, { values, parent, xindex, xcount, key });
}

const specialPaths: Record<string, Evaluate> = {
  '.': (scope) => scope.values,
  $: (scope) => scope.key,
};

/** Reads a dotted path below the current values. */
function pathReader(path: string, strict: boolean): Evaluate {
  if (Object.hasOwn(specialPaths, path)) {
    return specialPaths[path] as Evaluate;
  }
  const [first = '', ...rest] = path.split('.');
  const start: Evaluate =
    first === 'parent'
      ? (scope) => scope.values?.parent ?? scope.parent
      : first === 'values'
        ? (scope) => scope.values?.values ?? scope.values
        : (scope) => scope.values?.[first];
  if (!rest.length) {
    return strict
      ? (scope) => {
          const value = start(scope);
          return value === undefined ? raise(`The template's values have no "${path}"`) : value;
        }
      : start;
  }
  return (scope) => {
    let value = start(scope);
    for (const name of rest) {
      if (value == null) {
        return strict ? raise(`The template's values have no "${path}"`) : undefined;
      }
      value = value[name];
    }
    return value;
  };
}

function renderSlot(
  { path, formatter, args }: Extract<TemplateNode, { type: 'slot' }>,
  strict: boolean,
): Render {
  const read = pathReader(path, strict);
  if (formatter) {
    const name = formatter.replace(/^this\./, '');
    const values = readArguments(args);
    return (scope) => {
      const { out, template } = scope;
      // The template's own member goes first; both may be replaced later.
      const owner = typeof template[name] === 'function' ? template : Format;
      const format = owner[name] ?? raise(`No formatter named "${formatter}"`);
      const value = read(scope) ?? '';
      // Most have no arguments, and spreading none costs as much as the call.
      const result = (values.length ? format.call(owner, value, ...values) : format.call(owner, value)) ?? '';
      const isText = template.encodesFormats && owner === Format && !makesMarkup(name);
      out.push(isText ? htmlEncode(result) : result);
    };
  }
  if (
    !strict &&
    !path.includes('.') &&
    !Object.hasOwn(specialPaths, path) &&
    path !== 'parent' &&
    path !== 'values'
  ) {
    return (scope) => {
      const value = scope.values?.[path];
      if (value != null) {
        scope.out.push(value);
      }
    };
  }
  return (scope) => {
    const value = read(scope);
    if (value != null) {
      scope.out.push(value);
    }
  };
}

const reserved =
  /^(?:values|parent|xindex|xcount|xkey|this|Dova|Math|true|false|null|undefined|typeof|instanceof|in|new|void)$/;

/** Texts and patterns, which stay as they are, and names, each with what stands before and behind it. */
const namePattern =
  /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|(?<=^\s*|[(,=!&|?:]\s*)\/(?:[^/\\[]|\\.|\[(?:[^\]\\]|\\.)*\])+\/[a-z]*|(\.\s*)?(?<![\p{ID_Continue}$])([\p{ID_Start}_$][\p{ID_Continue}$]*)(?=(\s*[(.])?)/gu;

/** Makes the free names of a condition members of the current values, so that the window's never answer. */
function scopeNames(code: string, variables: ReadonlySet<string>): string {
  return code.replace(
    namePattern,
    (whole, member: string | undefined, name: string | undefined, next: string | undefined) => {
      if (!name || member || reserved.test(name) || variables.has(name)) {
        return whole;
      }
      return next && builtIns.test(name)
        ? `(values?.${name} ?? ${name})`
        : `(values == null ? undefined : values.${name})`;
    },
  );
}

/** Brackets without a declaration in them, and texts: what stands there is no declared name. */
const valueTexts =
  /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|[([{](?![^()[\]{}]*\b(?:var|let|const)\s)[^()[\]{}]*[)\]}]/g;

/** Names that statement blocks declare, which later conditions of the same template see. */
function declaredNames(texts: string[]): Set<string> {
  const names = new Set<string>();
  for (const text of texts) {
    for (const [, name] of text.matchAll(/\bfunction\s+([\p{ID_Continue}$]+)/gu)) {
      names.add(name as string);
    }
    let declarations = text;
    let length: number;
    do {
      length = declarations.length;
      declarations = declarations.replace(valueTexts, '');
    } while (declarations.length < length);
    for (const [, list = ''] of declarations.matchAll(/\b(?:var|let|const)\s+([^;)}]+)/g)) {
      for (const [, name] of list.matchAll(/(?:^|,)\s*([\p{ID_Start}_$][\p{ID_Continue}$]*)/gu)) {
        names.add(name as string);
      }
    }
  }
  return names;
}

function statementsOf(nodes: TemplateNode[]): string[] {
  return nodes.flatMap((node) => {
    if (node.type === 'statements') {
      return [node.code];
    }
    if (node.type === 'if') {
      return node.branches.flatMap((branch) => statementsOf(branch.nodes));
    }
    return 'nodes' in node ? statementsOf(node.nodes) : [];
  });
}

/**
 * Generated code holds the statement blocks as they are, since one may open what a later one closes. Pieces without
 * code run as the functions they are anyway, on a scope that is kept in step with the variables.
 */
function generate(nodes: TemplateNode[], definitions: string, strict: boolean): Render {
  const variables = declaredNames([definitions, ...statementsOf(nodes)]);
  const renders: Render[] = [];
  let loops = 0;
  const call = (render: Render) => {
    renders.push(render);
    return `$renders[${renders.length - 1}]($sync());`;
  };
  const write = (list: TemplateNode[]): string => list.map(writeNode).join('\n');

  const writeLoop = ({
    type,
    path,
    between,
    nodes: body,
  }: Extract<TemplateNode, { type: 'for' | 'foreach' }>): string => {
    const id = ++loops;
    const list = pathReader(path, strict);
    renders.push(list as Render);
    return `
      var $list${id} = $items($renders[${renders.length - 1}]($sync()), ${type === 'foreach'});
      var $outer${id} = [values, parent, xindex, xcount, xkey];
      for (var $i${id} = 0; $i${id} < $list${id}.length; $i${id}++) {
        ${between ? `if ($i${id}) { out.push(${JSON.stringify(between)}); }` : ''}
        parent = $outer${id}[0]; xindex = $i${id} + 1; xcount = $list${id}.length;
        xkey = $list${id}[$i${id}].key; values = $list${id}[$i${id}].value;
        ${write(body)}
      }
      values = $outer${id}[0]; parent = $outer${id}[1]; xindex = $outer${id}[2];
      xcount = $outer${id}[3]; xkey = $outer${id}[4];`;
  };

  const writeNode = (node: TemplateNode): string => {
    switch (node.type) {
      case 'text':
        return `out.push(${JSON.stringify(node.text)});`;
      case 'slot':
        return call(renderSlot(node, strict));
      case 'expression':
        return `out.push(${node.code});`;
      case 'statements':
        return node.code;
      case 'if':
        return node.branches
          .map(({ condition, nodes: body }, index) => {
            const test = condition === null ? '' : `if (${scopeNames(condition, variables)}) `;
            return `${index ? 'else ' : ''}${test}{\n${write(body)}\n}`;
          })
          .join(' ');
      default:
        return writeLoop(node);
    }
  };

  const code = `
    var values = $scope.values, parent = $scope.parent, xindex = $scope.xindex, xcount = $scope.xcount;
    var xkey = $scope.key, out = $scope.out, Dova = window.Dova;
    function $sync() {
      $scope.values = values; $scope.parent = parent; $scope.xindex = xindex;
      $scope.xcount = xcount; $scope.key = xkey;
      return $scope;
    }
    ${definitions};
    ${write(nodes)}`;
  let run: (this: unknown, scope: Scope, renders: Render[], items: typeof listItems) => void;
  try {
    run = new Function('$scope', '$renders', '$items', code) as typeof run;
  } catch (error) {
    return raise(`A template's code can't be compiled: ${(error as Error).message}\n${code}`);
  }
  return (scope) => run.call(scope.template, scope, renders, listItems);
}

function listItems(list: any, members: boolean): { key?: string; value: unknown }[] {
  return members
    ? Object.keys(list ?? {}).map((key) => ({ key, value: list[key] }))
    : Array.from(itemsOf(list), (value) => ({ value }));
}
