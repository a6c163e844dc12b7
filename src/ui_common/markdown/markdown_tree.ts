import MarkdownIt, { type Token } from 'markdown-it';
import cjkFriendly from 'markdown-it-cjk-friendly';

export interface MarkdownElement {
  readonly tag: string;
  readonly children: readonly MarkdownNode[];
  /** The address of a link, as it was written. */
  readonly address?: string;
  /** The first number of a list that does not begin with 1. */
  readonly start?: number;
  /** The alignment of a cell. */
  readonly align?: string;
}

export type MarkdownNode = string | MarkdownElement;

/** A paragraph, a list, a table ... */
export interface MarkdownBlock {
  /** The text of the block. As long as that is the same, so is what the block shows. */
  readonly source: string;
  readonly node: MarkdownNode;
}

// An answer comes from outside. Its HTML is text, and where a link may lead is for the view to decide.
const reader = new MarkdownIt({ html: false, breaks: true, linkify: true }).use(cjkFriendly);
reader.validateLink = () => true;
reader.normalizeLink = address => address;
reader.normalizeLinkText = address => address;
reader.linkify.set({ fuzzyLink: false, fuzzyEmail: false });
// A block is read by itself, and must not change with what comes after it.
reader.disable('reference');

export function readMarkdown(text: string): readonly MarkdownBlock[] {
  const lines = text.split('\n');
  const tokens = reader.parse(text, {});
  const blocks: MarkdownBlock[] = [];
  let first = 0;
  tokens.forEach((token, index) => {
    if (token.level > 0 || token.nesting === 1) return;
    const opening = tokens[first];
    const [node] = nodesOf(tokens.slice(first, index + 1));
    first = index + 1;
    if (node !== undefined) blocks.push({ source: lines.slice(...(opening?.map ?? [])).join('\n'), node });
  });
  return blocks;
}

/** Closes an emphasis that is still being written. Half of it would show its asterisks until the other half comes. */
export function withClosedMarks(text: string): string {
  const written = text.replace(/\*+$/, '');
  const marks = written.slice(written.lastIndexOf('\n') + 1).split('**').length - 1;
  return marks % 2 === 0 ? written : `${written.trimEnd()}**`;
}

function nodesOf(tokens: readonly Token[]): readonly MarkdownNode[] {
  const root: MarkdownNode[] = [];
  const open = [root];
  for (const token of tokens) {
    const siblings = open.at(-1) ?? root;
    // Short items of a list have no paragraphs.
    if (token.hidden) continue;
    if (token.nesting === 1) {
      const children: MarkdownNode[] = [];
      siblings.push({ tag: token.tag, children, ...traitsOf(token) });
      open.push(children);
    } else if (token.nesting === -1) open.pop();
    else siblings.push(...leavesOf(token));
  }
  return root;
}

function traitsOf(token: Token): Partial<MarkdownElement> {
  const address = token.attrGet('href');
  const start = token.attrGet('start');
  const align = /text-align:(\w+)/.exec(String(token.attrGet('style')))?.[1];
  return {
    ...(address !== null && { address: String(address) }),
    ...(start !== null && { start: Number(start) }),
    ...(align && { align }),
  };
}

function leavesOf(token: Token): readonly MarkdownNode[] {
  switch (token.type) {
    case 'inline':
    case 'image':
      // A picture from the net is not loaded, only its description is shown.
      return nodesOf(token.children ?? []);
    case 'softbreak':
    case 'hardbreak':
      return [lineBreak];
    case 'code_inline':
      return [{ tag: 'code', children: [token.content] }];
    case 'fence':
    case 'code_block':
      return [{ tag: 'pre', children: [token.content] }];
    case 'hr':
      return [{ tag: 'hr', children: [] }];
    default:
      return textWithBreaks(token.content);
  }
}

const lineBreak: MarkdownElement = { tag: 'br', children: [] };

/** Reads `<br>` as the end of a line: cells of a table have no other way to begin a new one. */
function textWithBreaks(text: string): readonly MarkdownNode[] {
  return text.split(/<br ?\/?>/i).flatMap((line, index) => (index === 0 ? [line] : [lineBreak, line]));
}
