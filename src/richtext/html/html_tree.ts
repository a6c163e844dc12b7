import { Parser } from 'htmlparser2';

export interface HtmlElement {
  readonly name: string;
  readonly attributes: Readonly<Record<string, string>>;
  readonly children: readonly HtmlNode[];
}

export type HtmlNode = HtmlElement | string;

/** Elements whose content a page does not show as text. */
const unseenElements = new Set([
  'script',
  'style',
  'template',
  'title',
  'noscript',
  'iframe',
  'object',
  'svg',
  'math',
]);

/** How deep elements may nest. Browsers nest no deeper either, and a recursive walk is safe. */
const mostLevels = 512;

class TooDeepError extends Error {}

/** Reads any text as HTML: mends what is malformed, runs and loads nothing. */
export function parseHtml(html: string): readonly HtmlNode[] {
  try {
    return readTree(html);
  } catch (error) {
    if (!(error instanceof TooDeepError)) throw error;
    return [html.replace(/<[^<>]*>/g, '\n')];
  }
}

function readTree(html: string): readonly HtmlNode[] {
  const roots: HtmlNode[] = [];
  const open = [{ name: '', children: roots }];
  const parser = new Parser({
    onopentag(name, attributes) {
      if (open.length > mostLevels) throw new TooDeepError();
      const element = { name, attributes, children: [] };
      if (!unseenElements.has(name)) open.at(-1)?.children.push(element);
      open.push(element);
    },
    onclosetag() {
      open.pop();
    },
    ontext(text) {
      const { name, children } = open.at(-1) ?? { name: '', children: roots };
      const before = children.at(-1);
      if (typeof before === 'string') children[children.length - 1] = before + text;
      else children.push(name === 'pre' && children.length === 0 ? text.replace(/^\r?\n/, '') : text);
    },
  });
  parser.end(html);
  return roots;
}

export function isElement(node: HtmlNode, ...names: readonly string[]): node is HtmlElement {
  return typeof node !== 'string' && (names.length === 0 || names.includes(node.name));
}

export function attributeOf(element: HtmlElement, name: string): string {
  return (element.attributes[name] ?? '').trim();
}

export function textContentOf(node: HtmlNode): string {
  if (typeof node === 'string') return node;
  return node.name === 'br' ? '\n' : node.children.map(textContentOf).join('');
}

/** All elements that pass, at any depth, in the order of the page. Does not look into those that pass. */
export function findElements(
  nodes: readonly HtmlNode[],
  passes: (element: HtmlElement) => boolean,
): readonly HtmlElement[] {
  return nodes.flatMap(node => {
    if (typeof node === 'string') return [];
    return passes(node) ? [node] : findElements(node.children, passes);
  });
}
