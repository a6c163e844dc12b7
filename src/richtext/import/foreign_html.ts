import { color } from 'd3-color';
import { sanitizeNoteLinkUrl } from '../../base/text/urls.ts';
import { noteImageTag } from '../delta/delta_to_html.ts';
import {
  escapeNoteHtml,
  escapeStrictly,
  indentWidth,
  marksOfStyle,
  parseStyleDeclarations,
} from '../html/html_text.ts';
import {
  attributeOf,
  findElements,
  type HtmlElement,
  type HtmlNode,
  isElement,
  parseHtml,
  textContentOf,
} from '../html/html_tree.ts';
import { flattenHtmlHeadings } from './flatten_headings.ts';

/**
 * Where the HTML comes from: `markdown` from our renderer, `page` from the clipboard, `answer` from the assistant,
 * which rewrote a note.
 */
type Source = 'markdown' | 'page' | 'answer';

/** Makes a note of rendered Markdown. Links become text: the label, and the address in brackets. */
export function externalHtmlToNoteHtml(html: string): string {
  return new NoteHtmlComposer('markdown').compose(html);
}

/**
 * Makes a note of a web page, document or spreadsheet: words with their marks, colours and sizes, links, lists and
 * pictures from the web, a line for each row of a table.
 */
export function foreignHtmlToNoteHtml(html: string, source: 'page' | 'answer'): string {
  return flattenHtmlHeadings(new NoteHtmlComposer(source).compose(html));
}

/** Whether there are pictures that a note cannot hold. */
export function htmlHasNonWebImage(html: string): boolean {
  const isLocal = (element: HtmlElement) =>
    element.name === 'img' && sanitizeNoteLinkUrl(element.attributes.src) === null;
  return findElements(parseHtml(html), isLocal).length > 0;
}

const blockNames = new Set(
  (
    'address article aside blockquote body center dd details dialog div dl dt fieldset figcaption figure footer form ' +
    'h1 h2 h3 h4 h5 h6 header hr html li main nav ol p pre section summary table tbody td tfoot th thead tr ul'
  ).split(' '),
);

/** Elements that cannot be a part of one line. */
const tallNames = ['ul', 'ol', 'table', 'pre', 'blockquote', 'hr'];

const markTags = [
  ['bold', 'strong', ['strong', 'b']],
  ['italic', 'em', ['em', 'i']],
  ['underline', 'u', ['u', 'ins']],
  ['strike', 's', ['s', 'strike', 'del']],
] as const;

const markNames = new Set<string>(markTags.flatMap(([, , names]) => names));

const stylesOfLine = ['text-align', 'margin-left'];

/** Styles that pasted words keep. Fonts are not among them: a note has nothing that would take them away again. */
const stylesOfWords = ['color', 'background-color', 'font-size'];

interface Place {
  readonly quotes: number;
  /** Whether blanks and line breaks count as they are written. */
  readonly keepsBlanks: boolean;
  /** The tags of the marks around this place, not to be opened again: the reader ends a mark with its first end tag. */
  readonly marks: readonly string[];
  /** Marks of elements that stand around whole blocks. Each line within gets them anew, and `link` as well. */
  readonly lineMarks: readonly string[];
  readonly link: HtmlElement | null;
}

class NoteHtmlComposer {
  readonly #source: Source;
  readonly #holdsBlock = new Map<HtmlElement, boolean>();

  constructor(source: Source) {
    this.#source = source;
  }

  compose(html: string): string {
    const place = {
      quotes: 0,
      keepsBlanks: this.#source === 'markdown',
      marks: [],
      lineMarks: [],
      link: null,
    };
    return this.#blocks(parseHtml(html), place).replaceAll('</ul><ul>', '').replaceAll('</ol><ol>', '');
  }

  /** Text and inline elements between two blocks are one paragraph. */
  #blocks(nodes: readonly HtmlNode[], place: Place): string {
    const blocks: string[] = [];
    let loose: HtmlNode[] = [];
    const endParagraph = () => {
      const line = this.#line(loose, place);
      if (line !== '' || loose.some(node => isElement(node, 'br')))
        blocks.push(wrapNoteParagraph(line, place));
      loose = [];
    };
    for (const node of nodes) {
      if (typeof node === 'string' || !this.#isBlock(node)) {
        loose.push(node);
        continue;
      }
      endParagraph();
      if (!this.#isHidden(node)) blocks.push(this.#convertHtmlBlock(node, this.#placeInBlock(node, place)));
    }
    endParagraph();
    return blocks.join('');
  }

  #isBlock(element: HtmlElement): boolean {
    const known = this.#holdsBlock.get(element);
    if (known !== undefined) return known;
    const isBlock =
      blockNames.has(element.name) ||
      element.children.some(child => isElement(child) && this.#isBlock(child));
    this.#holdsBlock.set(element, isBlock);
    return isBlock;
  }

  #isHidden({ attributes }: HtmlElement): boolean {
    return (
      this.#source !== 'markdown' &&
      (attributes.hidden !== undefined || /display:\s*none/i.test(attributes.style ?? ''))
    );
  }

  #placeIn({ name, attributes }: HtmlElement, place: Place): Place {
    if (attributes.style === undefined && name !== 'blockquote') return place;
    const whiteSpace = /white-space:\s*([a-z]+)/i.exec(attributes.style ?? '')?.[1]?.toLowerCase();
    const keepsBlanks = whiteSpace === undefined ? place.keepsBlanks : whiteSpace === 'pre';
    return { ...place, keepsBlanks, quotes: place.quotes + (name === 'blockquote' ? 1 : 0) };
  }

  #placeInBlock(element: HtmlElement, place: Place): Place {
    if (element.attributes.style === undefined && blockNames.has(element.name))
      return this.#placeIn(element, place);
    const inherited = isPlain(element) ? place.lineMarks.filter(mark => mark !== 'strong') : place.lineMarks;
    const lineMarks = [...new Set([...inherited, ...this.#marksOf(element)])];
    const isLink = element.name === 'a' && this.#source !== 'markdown';
    return { ...this.#placeIn(element, place), lineMarks, link: isLink ? element : place.link };
  }

  #convertHtmlBlock(element: HtmlElement, place: Place): string {
    const { name, children } = element;
    if (name === 'ul' || name === 'ol') return this.#convertHtmlList(element, place, 0);
    if (name === 'table') return this.#convertHtmlTable(element, place);
    if (name === 'pre') return convertPreformatted(element, place);
    if (name === 'hr') return wrapNoteParagraph('────────', place);
    const isHeading = /^h[1-6]$/.test(name);
    const holdsBlocks = children.some(child => isElement(child) && this.#isBlock(child));
    if (!isHeading && (name !== 'p' || holdsBlocks)) return this.#blocks(children, place);
    const line = this.#line(children, place);
    const style = this.#styleOf(element, stylesOfLine);
    if (name === 'p') return wrapNoteParagraph(line, place, style);
    const heading = this.#source === 'markdown' && name > 'h3' ? 'h3' : name;
    return line === '' ? '' : `<${heading}${style}>${prefixQuoteLevel(asOneLine(line), place)}</${heading}>`;
  }

  /** The assistant's answer keeps all looks that the user gave the note. */
  #styleOf({ attributes }: HtmlElement, names: readonly string[]): string {
    const { style = '' } = attributes;
    if (style === '' || this.#source === 'markdown') return '';
    const kept = this.#source === 'answer' ? style : chosenStyles(style, names);
    return kept === '' ? '' : ` style="${escapeNoteHtml(kept)}"`;
  }

  /** A line break at the end of the line adds no empty one, as on a page. */
  #line(nodes: readonly HtmlNode[], place: Place): string {
    const inLine = { ...place, marks: place.lineMarks };
    const html = nodes.map(node => this.#convertHtmlInline(node, inLine)).join('');
    const spaced = place.keepsBlanks
      ? // The renderer of Markdown writes a "\n" behind each <br>.
        html.replaceAll('<br>\n', '<br>')
      : html.replace(/ {2,}/g, ' ').replace(/ ?<br> ?/g, '<br>');
    const line = spaced.trim().replace(/<br>$/, '');
    if (line === '') return '';
    return withMarks(place.link === null ? line : this.#link(place.link, line), place.lineMarks);
  }

  #convertHtmlInline(node: HtmlNode, place: Place): string {
    if (typeof node === 'string') return this.#text(node, place);
    if (this.#isHidden(node)) return '';
    const { name, attributes } = node;
    if (name === 'br') return attributes.class === 'Apple-interchange-newline' ? '' : '<br>';
    if (name === 'img') return this.#image(node);
    if (name === 'input') return '';
    if (name === 'code' && this.#source === 'markdown') return escapeStrictly(`\`${textContentOf(node)}\``);
    const marks = this.#marksOf(node).filter(mark => !place.marks.includes(mark));
    const inside = { ...this.#placeIn(node, place), marks: [...place.marks, ...marks] };
    const content = node.children.map(child => this.#convertHtmlInline(child, inside)).join('');
    if (name === 'a') return this.#link(node, content);
    if (content === '') return '';
    const marked = withMarks(content, marks);
    const style = name === 'span' ? this.#styleOf(node, stylesOfWords) : '';
    const html = style === '' ? marked : `<span${style}>${marked}</span>`;
    return blockNames.has(name) ? ` ${html} ` : html;
  }

  #text(text: string, { keepsBlanks }: Place): string {
    if (this.#source === 'markdown') return escapeStrictly(text);
    if (keepsBlanks) return escapeStrictly(text).split(/\r?\n/).map(keepBlanks).join('<br>');
    return escapeStrictly(text.replace(/[ \t\r\n\f]+/g, ' ').replaceAll('\u00a0', ' '));
  }

  /** The tags of an element's marks. Of rendered Markdown only bold and italic are kept, and no styles. */
  #marksOf(element: HtmlElement): readonly string[] {
    const { name, attributes } = element;
    if (attributes.style === undefined && !markNames.has(name)) return [];
    const isMarkdown = this.#source === 'markdown';
    const styled = marksOfStyle(parseStyleDeclarations(isMarkdown ? '' : (attributes.style ?? '')));
    return markTags
      .filter(([mark, , names]) => {
        if (mark === 'bold' && isPlain(element)) return false;
        if (mark === 'underline' && name === 'a') return false;
        if (isMarkdown && (mark === 'underline' || mark === 'strike')) return false;
        return styled[mark] || names.some(known => known === name);
      })
      .map(([, tag]) => tag);
  }

  #link(element: HtmlElement, content: string): string {
    const target = attributeOf(element, 'href');
    const label = content.trim();
    if (this.#source !== 'markdown') {
      const isLink = label !== '' && /^(?:https?:\/\/|mailto:|tel:)/i.test(target);
      return isLink ? `<a href="${escapeNoteHtml(target)}">${content}</a>` : content;
    }
    const address = escapeStrictly(target);
    if (target === '' || address === `mailto:${label}`) return label;
    return label === '' || label === address ? address : `${label} (${address})`;
  }

  #image(element: HtmlElement): string {
    const source = sanitizeNoteLinkUrl(element.attributes.src);
    // Pages and letters count their readers with pictures that nobody sees.
    const isUnseen = ['width', 'height'].some(side => /^[01](?:px)?$/.test(attributeOf(element, side)));
    return source === null || isUnseen ? '' : noteImageTag(source, attributeOf(element, 'alt'));
  }

  #convertHtmlList(list: HtmlElement, place: Place, level: number): string {
    return list.children
      .filter(child => !isElement(child) || !this.#isHidden(child))
      .map(child => {
        if (isElement(child, 'ul', 'ol')) return this.#convertHtmlList(child, place, level + 1);
        return isElement(child, 'li')
          ? this.#convertHtmlListItem(child, list.name, place, level)
          : this.#blocks([child], place);
      })
      .join('');
  }

  /** An item is one line. What it holds besides follows it, lists within it a level deeper. */
  #convertHtmlListItem(item: HtmlElement, list: string, place: Place, level: number): string {
    const parts = partsOfItem(item.children);
    const isTall = (node: HtmlNode) => isElement(node, ...tallNames);
    const written = parts.filter(node => !isTall(node));
    const [box] = findElements(written, ({ name }) => name === 'input');
    const mark = box === undefined ? '' : box.attributes.checked === undefined ? '[ ] ' : '[x] ';
    const inItem = this.#placeInBlock(item, place);
    const text = asOneLine(this.#line(written, inItem)).replace(/^\[X\] /, '[x] ');
    const below = parts.filter(isTall).map(node => {
      if (isElement(node, 'ul', 'ol')) return this.#convertHtmlList(node, inItem, level + 1);
      return this.#blocks([node], inItem);
    });
    const indent = Math.min(level, 8) * indentWidth;
    const style = indent === 0 ? this.#styleOf(item, stylesOfLine) : ` style="margin-left:${indent}px"`;
    const line = mark + text === '' ? '<br>' : prefixQuoteLevel(mark + text, place);
    const isOnlyFrame = mark + text === '' && below.length > 0;
    return (isOnlyFrame ? '' : `<${list}><li${style}>${line}</li></${list}>`) + below.join('');
  }

  #convertHtmlTable(table: HtmlElement, place: Place): string {
    const captions = findElements(table.children, ({ name }) => name === 'caption');
    const rows = findElements(table.children, ({ name }) => name === 'tr')
      .filter(row => !this.#isHidden(row))
      .map(row => row.children.filter(cell => isElement(cell, 'td', 'th')));
    const cells = rows.flat();
    const isLayout = rows.every(row => row.length < 2) || findElements(cells, isOfLayout).length > 0;
    if (rows.length === 0) return this.#blocks(table.children, place);
    const lines = rows.map(row => {
      if (isLayout)
        return row.map(cell => this.#blocks(isElement(cell) ? cell.children : [], place)).join('');
      const texts = row.map(cell => asOneLine(this.#line([cell], place)));
      // An empty cell keeps its place, or the next one would stand under the wrong heading.
      const width = texts.findLastIndex(text => text !== '') + 1;
      return width === 0 ? '' : wrapNoteParagraph(texts.slice(0, width).join(' | '), place);
    });
    return captions.map(caption => this.#blocks(caption.children, place)).join('') + lines.join('');
  }
}

/** Whether the element is declared not to be bold. Some editors wrap all that is copied into such a <b>. */
function isPlain({ attributes }: HtmlElement): boolean {
  return /font-weight:\s*(?:normal|[1-5]00)/i.test(attributes.style ?? '');
}

/** The styles that somebody has chosen for these very words or this line. */
function chosenStyles(style: string, names: readonly string[]): string {
  // Around what is copied from a page, browsers write down how all of that page looks.
  if (names === stylesOfWords && style.includes('-webkit-text-stroke-width')) return '';
  const declarations = parseStyleDeclarations(style);
  return names
    .map(name => {
      // Word writes a marker pen as background:yellow.
      const short = name === 'background-color' ? declarations.get('background') : undefined;
      const value = declarations.get(name) ?? short ?? '';
      return [name, name.endsWith('color') ? chosenColor(value) : value] as const;
    })
    .filter(([, value]) => value !== '')
    .map(declaration => declaration.join(':'))
    .join(';');
}

/**
 * A chosen colour in hexadecimal digits, as notes have it. Black and white count as none: texts elsewhere have them by
 * themselves, and in a note they could not be read in the dark.
 */
function chosenColor(value: string): string {
  const parsed = color(value);
  if (parsed?.opacity !== 1) return '';
  const hex = value.startsWith('#') ? value : parsed.formatHex();
  const isInkOrPaper = /^#(?:(?:[0-3][\da-f]?){3}|(?:f[\da-f]?){3})$/i.test(hex);
  return isInkOrPaper ? '' : hex;
}

function withMarks(html: string, marks: readonly string[]): string {
  return marks.reduceRight((marked, mark) => `<${mark}>${marked}</${mark}>`, html);
}

function isOfLayout({ name }: HtmlElement): boolean {
  return tallNames.includes(name) || /^h\d$/.test(name);
}

/** The content of a list item, without the frames that only hold lists and the like. */
function partsOfItem(nodes: readonly HtmlNode[]): readonly HtmlNode[] {
  return nodes.flatMap(node => {
    if (typeof node === 'string' || tallNames.includes(node.name)) return [node];
    const isFrame = findElements(node.children, ({ name }) => tallNames.includes(name)).length > 0;
    return isFrame ? partsOfItem(node.children) : [node];
  });
}

function wrapNoteParagraph(line: string, place: Place, style = ''): string {
  return `<p${style}>${line === '' ? '' : prefixQuoteLevel(line, place)}</p>`;
}

function asOneLine(html: string): string {
  return html.replace(/<br>|\n/g, ' ').trim();
}

/** Marks quoted lines with ">" as in a letter, since notes have no quotes. */
function prefixQuoteLevel(html: string, { quotes }: Place): string {
  const prefix = '&gt; '.repeat(quotes);
  return quotes === 0 ? html : prefix + html.replace(/<br>|\n/g, lineBreak => lineBreak + prefix);
}

function convertPreformatted(element: HtmlElement, place: Place): string {
  const text = textContentOf(element).replaceAll('\r\n', '\n').trimEnd();
  if (text === '') return '';
  return text
    .split('\n')
    .map(line => wrapNoteParagraph(keepBlanks(escapeStrictly(line)), place))
    .join('');
}

/**
 * Keeps several blanks, which HTML would show as one. A single one stays what it is, so that a search finds the words
 * around it.
 */
function keepBlanks(html: string): string {
  return html.replace(/^ | (?= )/g, '&nbsp;');
}
