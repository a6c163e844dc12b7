/*
 * Turns note HTML into Markdown or plain text. The HTML is parsed into a tree; a writer walks it,
 * turns block elements into strings parted by blank lines, and builds each from its inline content
 * with marks, links and pictures. Open list levels are carried from one list element to the next,
 * so that numbers go on across an item of another kind. A title can then be put above the finished
 * text.
 */
import { isScriptAddress } from '../delta/delta_document.ts';
import { indentWidth, parseStyleDeclarations } from '../html/html_text.ts';
import {
  attributeOf,
  findElements,
  type HtmlElement,
  type HtmlNode,
  isElement,
  parseHtml,
  textContentOf,
} from '../html/html_tree.ts';
import { aroundWords, escapeLineStarts, escapeMarkdown, markdownLink, markersFit } from './markdown_text.ts';

export type NoteExportFormat = 'markdown' | 'plainText';

export function noteHtmlToMarkdown(html: string): string {
  return new NoteTextWriter('markdown').write(html);
}

/** The text of a note for files and the clipboard, with the addresses of links and pictures. */
export function noteHtmlToExportPlainText(html: string): string {
  return new NoteTextWriter('plainText').write(html);
}

/** Puts the title above the text, unless the text begins with it. */
export function composeNoteExportText(title: string, body: string, format: NoteExportFormat): string {
  const heading = title.trim();
  const text = body.trim();
  const firstLine = /\S.*/.exec(text)?.[0] ?? '';
  // Heading and quote signs are taken off first, so "# Plan" and "> Plan" both count as the title
  // "Plan".
  const isThere =
    firstLine
      .replace(/^#+\s*/, '')
      .replace(/^>+\s*/, '')
      .trim() === heading;
  if (heading === '' || isThere) return text;
  const titleLine = format === 'markdown' ? `# ${heading}` : heading;
  return text === '' ? titleLine : `${titleLine}\n\n${text}`;
}

/** One level of the list that is being written. */
interface ListLevel {
  readonly isOrdered: boolean;
  /**
   * The number of the latest item at this level; the next one of the same kind goes on from it.
   */
  readonly count: number;
  /** Width of the marker: what is below an item begins under its text. */
  readonly width: number;
}

class NoteTextWriter {
  readonly #isMarkdown: boolean;
  /** Kept from one list to the next, since in a note an item of another kind begins a new list, whatever its level. */
  #levels: readonly ListLevel[] = [];
  /**
   * While true, marks are written as HTML tags instead of Markdown markers, for a node and all
   * below it.
   */
  #marksByTags = false;

  constructor(format: NoteExportFormat) {
    this.#isMarkdown = format === 'markdown';
  }

  write(html: string): string {
    return this.#blocks(parseHtml(html), 0)
      .filter(block => block.trim() !== '')
      .join('\n\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim();
  }

  #blocks(nodes: readonly HtmlNode[], quotes: number): string[] {
    const blocks: string[] = [];
    for (const node of nodes) {
      if (!isElement(node, 'ul', 'ol')) {
        // Anything but a list ends the open levels, so a list after a paragraph counts from 1
        // again.
        this.#levels = [];
        for (const block of this.#block(node, quotes)) blocks.push(block);
        continue;
      }
      // Has to be read before `#list` changes the levels. A list goes on with the one before it
      // when a deeper level is open or its own first item is indented. The last block is then that
      // earlier list, since any other node would have emptied the levels, and the two are joined
      // by a single break.
      const isWithinList = this.#levels.length > 1 || (this.#levels.length > 0 && levelOfFirstItem(node) > 0);
      const text = this.#list(node, quotes, 0).join('\n');
      if (isWithinList) blocks.push(`${blocks.pop() ?? ''}\n${text}`);
      else blocks.push(text);
    }
    // Without this, a list at the end of a quote would go on in a list behind the quote.
    this.#levels = [];
    return blocks;
  }

  #block(node: HtmlNode, quotes: number): readonly string[] {
    // An empty text gives no block, rather than a quote sign with nothing behind it.
    const quoted = (text: string) => (text === '' ? [] : [quoteLines(text, quotes)]);
    if (typeof node === 'string') return quoted(this.#inline(node));
    const { name, children } = node;
    if (['div', 'section', 'article'].includes(name)) return this.#blocks(children, quotes);
    // Only the depth is passed down. The signs are added once, where a block is written, for all
    // its levels together.
    if (name === 'blockquote') return this.#blocks(children, quotes + 1);
    if (name === 'hr') return quoted(this.#isMarkdown ? '---' : '--------');
    if (name === 'table') return quoted(this.#table(node));
    if (name === 'pre') {
      // Trimmed only at the end, since blanks at the start are the indentation of the code.
      const code = textContentOf(node).replaceAll('\r\n', '\n').trimEnd();
      return quoted(code !== '' && this.#isMarkdown ? `\`\`\`\n${code}\n\`\`\`` : code);
    }
    const text = this.#line(children);
    // An element without a line of its own may still hold blocks, so its children are tried as
    // such. An empty paragraph or heading just vanishes.
    if (text === '') return name === 'p' || /^h[1-6]$/.test(name) ? [] : this.#blocks(children, quotes);
    if (!this.#isMarkdown || !/^h[1-6]$/.test(name)) return quoted(text);
    // Markdown drops a run of "#" at the end of a heading as its closing sign, so "Key #" is
    // written as "Key \#".
    return quoted(`${'#'.repeat(Number(name.slice(1)))} ${text.replace(/ (#+)$/, ' \\$1')}`);
  }

  #line(nodes: readonly HtmlNode[]): string {
    const text = this.#inlines(nodes).trim();
    // Waits until the line is joined and trimmed, since only then is it known what each line
    // starts with.
    return this.#isMarkdown ? escapeLineStarts(text) : text;
  }

  #inlines(nodes: readonly HtmlNode[]): string {
    // All nodes are written first, because whether markers fit depends also on the text that
    // follows.
    const texts = nodes.map(node => this.#inline(node));
    if (!this.#isMarkdown || this.#marksByTags) return texts.join('');
    let text = '';
    for (const [index, node] of nodes.entries()) {
      const marked = texts[index] ?? '';
      // In `a<em>“b”</em>` the marker would stand between a letter and a quotation mark, so the
      // node is written again with tags. Text nodes have no markers and fit in any case.
      const fits = typeof node === 'string' || markersFit(text, marked, texts[index + 1] ?? '');
      text += fits ? marked : this.#withTags(node);
    }
    return text;
  }

  #withTags(node: HtmlNode): string {
    this.#marksByTags = true;
    const text = this.#inline(node);
    // Can simply go back to false: `#inlines` calls this only while the flag is off.
    this.#marksByTags = false;
    return text;
  }

  #mark(children: readonly HtmlNode[], marker: string, tag: string): string {
    const wrap = (words: string) =>
      this.#marksByTags ? `<${tag}>${words}</${tag}>` : marker + words + marker;
    return aroundWords(this.#inlines(children), wrap);
  }

  #inline(node: HtmlNode): string {
    if (typeof node === 'string') {
      const text = node.replaceAll('\u00a0', ' ');
      return this.#isMarkdown ? escapeMarkdown(text) : text;
    }
    const { name, children } = node;
    if (name === 'br') return '\n';
    if (name === 'a') return this.#link(node);
    if (name === 'img') return this.#image(node);
    if (!this.#isMarkdown) return this.#inlines(children);
    if (name === 'strong' || name === 'b') return this.#mark(children, '**', 'strong');
    if (name === 'em' || name === 'i') return this.#mark(children, '*', 'em');
    if (name === 's' || name === 'strike') return this.#mark(children, '~~', 's');
    if (name !== 'code') return this.#inlines(children);
    const code = textContentOf(node).replaceAll('\r\n', '\n').trim();
    return code === '' ? '' : `\`${code.replaceAll('`', '\\`')}\``;
  }

  #link(element: HtmlElement): string {
    const label = this.#inlines(element.children);
    const address = attributeOf(element, 'href');
    if (address === '' || isScriptAddress(address)) return label;
    if (label.trim() === '') return address;
    // Compared with the raw text, not the label, in which Markdown escapes have already changed an
    // address like "a_b".
    const isBare = textContentOf(element).trim() === address;
    if (this.#isMarkdown) return markdownLink(label, address, isBare);
    return isBare ? label : aroundWords(label, words => `${words} (${address})`);
  }

  #image(element: HtmlElement): string {
    const source = attributeOf(element, 'src');
    const alt = attributeOf(element, 'alt');
    if (this.#isMarkdown) {
      const label = escapeMarkdown(alt);
      return source === '' ? label : `![${label || 'image'}](<${source}>)`;
    }
    if (source === '') return alt;
    return alt === '' ? source : `${alt} (${source})`;
  }

  #list(list: HtmlElement, quotes: number, depth: number): readonly string[] {
    return list.children
      .filter(node => isElement(node, 'li'))
      .flatMap(item => {
        // Nested lists and the checkbox are kept out of the item's own line. The lists are written
        // below it, the checkbox as a mark in front.
        const written = this.#line(item.children.filter(node => !isElement(node, 'ul', 'ol', 'input')));
        // `escapeLineStarts` leaves "> " alone, but inside an item it would begin a quote, so it
        // is escaped here.
        const text = taskMark(item) + (this.#isMarkdown ? written.replace(/^>/gm, '\\>') : written);
        // The level is the sum of real nesting and the margin, since either may tell it.
        const lines = this.#item(text.trim(), list.name === 'ol', depth + indentOf(item));
        const nested = item.children.filter(node => isElement(node, 'ul', 'ol'));
        return [
          ...lines.map(line => quoteLines(line, quotes)),
          ...nested.flatMap(below => this.#list(below, quotes, depth + 1)),
        ];
      });
  }

  #item(text: string, isOrdered: boolean, depth: number): readonly string[] {
    // An item deeper than the open levels gets only those there are: with one level open, an item
    // of depth 3 lands on the second.
    const outer = this.#levels.slice(0, depth);
    const before = this.#levels[outer.length];
    // An item of another kind at the same level starts at 1.
    const count = before?.isOrdered === isOrdered ? before.count + 1 : 1;
    const marker = isOrdered ? `${count}.` : '-';
    const width = marker.length + 1;
    // Deeper levels are dropped here, so the next list below this item counts from 1.
    this.#levels = [...outer, { isOrdered, count, width }];
    // An item below "1." is moved in by 3 and one below "-" by 2, to stand under the text of the
    // outer item.
    const indent = ' '.repeat(outer.reduce((sum, level) => sum + level.width, 0));
    if (text === '') return [indent + marker];
    return text
      .split('\n')
      .map((line, index) => indent + (index === 0 ? `${marker} ` : ' '.repeat(width)) + line);
  }

  #table(table: HtmlElement): string {
    // A row has to stay on one line, so a break in a cell becomes `<br>` in Markdown and a blank
    // in plain text.
    const rows = findElements(table.children, ({ name }) => name === 'tr')
      .map(row =>
        row.children
          .filter(node => isElement(node, 'th', 'td'))
          .map(cell =>
            this.#inlines(cell.children)
              .replaceAll('\n', this.#isMarkdown ? '<br>' : ' ')
              .trim(),
          )
          .filter(text => text !== ''),
      )
      .filter(cells => cells.length > 0);
    const [first, ...others] = rows;
    if (first === undefined) return '';
    if (!this.#isMarkdown) return rows.map(cells => cells.join(' | ')).join('\n');
    // The first row serves as the header, which a Markdown table needs, with one "---" for each of
    // its cells.
    return [first, first.map(() => '---'), ...others].map(cells => `| ${cells.join(' | ')} |`).join('\n');
  }
}

function levelOfFirstItem(list: HtmlElement): number {
  const first = list.children.find(node => isElement(node, 'li'));
  return first === undefined ? 0 : indentOf(first);
}

/** The level of an item. Notes nest no lists; a margin tells it. */
function indentOf(item: HtmlElement): number {
  const margin = parseStyleDeclarations(attributeOf(item, 'style')).get('margin-left') ?? '';
  // "42px" gives level 1. A missing or unreadable margin is NaN and counts as 0.
  return Math.round((Number.parseFloat(margin) || 0) / indentWidth);
}

function taskMark(item: HtmlElement): string {
  // Texts and spans before the checkbox are passed over. With any other element first, the item is
  // no task.
  const first = item.children.find(node => isElement(node) && node.name !== 'span');
  if (first === undefined || !isElement(first, 'input')) return '';
  return first.attributes.checked === undefined ? '[ ] ' : '[x] ';
}

function quoteLines(text: string, quotes: number): string {
  if (quotes === 0) return text;
  const prefix = '> '.repeat(quotes);
  // An empty line gets the signs without the last blank, ">" or "> >", so that no line ends in a
  // blank and the quote is not broken in two.
  return text.replace(/^.*$/gm, line => (line === '' ? prefix.trimEnd() : prefix + line));
}
