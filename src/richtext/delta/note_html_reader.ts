/*
 * Reads note HTML in one forward pass into a flat array of runs: text, pictures and line ends with
 * their attributes. `read` takes text and tags in turn from a shared position. Start tags change
 * the current inline and line attributes and save the earlier ones on stacks, from which the
 * matching end tags restore them. What ends a line is known only later, so the last run is then
 * changed in place. An instance reads its HTML once, and `hasSwallowedText` means something only
 * after that.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { sanitizeNoteLinkUrl } from '../../base/text/urls.ts';
import { decodeHtmlEntities, indentWidth, marksOfStyle, parseStyleDeclarations } from '../html/html_text.ts';

/**
 * The writable fields change after a run was added: `#endOpenLine` turns the last run into the end
 * of a line, and `#closeBlock` empties the blank text of an item.
 */
interface HtmlRun {
  text: string;
  readonly image: string | null;
  readonly inline: JsonObject;
  /** The attributes of the line that ends with this run. */
  line: JsonObject;
  endsLine: boolean;
}

/**
 * What the end of a block needs: the line attributes to go back to, the index of the first run
 * inside it, and whether another block began within it.
 */
interface OpenBlock {
  readonly outerLine: JsonObject;
  readonly firstRun: number;
  hasBlocks: boolean;
}

interface Tag {
  readonly name: string;
  readonly isEnd: boolean;
  readonly isSelfClosing: boolean;
  readonly attributes: ReadonlyMap<string, string>;
}

const blocks = new Set(['p', 'div', 'li', 'h1', 'h2', 'h3']);
const lists = new Set(['ul', 'ol']);
/**
 * The tags that go on the stack of open tags. Marks such as `strong` are not among them, so they
 * may overlap other tags; their end tag just clears the mark.
 */
const nesting = new Set([...blocks, ...lists, 'font', 'a', 'span']);

const noAttributes: ReadonlyMap<string, string> = new Map();

const marks = new Map([
  ['strong', 'bold'],
  ['b', 'bold'],
  ['em', 'italic'],
  ['i', 'italic'],
  ['u', 'underline'],
  ['s', 'strike'],
  ['strike', 'strike'],
]);

/** Notes have three levels of headings; lower ones are read as plain lines. */
const readAs = new Map([
  ['h4', 'p'],
  ['h5', 'p'],
  ['h6', 'p'],
]);

/**
 * Reads the HTML of a note in one pass, whatever is in it. Unknown tags and end tags without a start are passed over.
 */
export class NoteHtmlReader {
  readonly #html: string;
  #position = 0;
  #previousTag: Tag | null = null;
  readonly #runs: HtmlRun[] = [];
  readonly #openTags: string[] = [];
  /**
   * One entry for each block name in `#openTags`, in the same order. Both are pushed and popped
   * together.
   */
  readonly #openBlocks: OpenBlock[] = [];
  readonly #outerInline: JsonObject[] = [];
  #inline: JsonObject = {};
  #line: JsonObject = {};
  #list: string | null = null;
  /** Whether a damaged tag has taken some of the text behind it with it. */
  hasSwallowedText = false;

  constructor(html: string) {
    this.#html = html;
  }

  read(): readonly HtmlRun[] {
    while (this.#position < this.#html.length) {
      if (this.#isAtTag()) this.#readTag();
      else this.#readText();
    }
    return this.#runs;
  }

  /** Whether a tag begins here. A "<" before anything but a letter or one of these signs is text. */
  #isAtTag(): boolean {
    return this.#html[this.#position] === '<' && /[a-z/!?]/i.test(this.#html[this.#position + 1] ?? '');
  }

  #readText(): void {
    // Searches from one character further on, since the text may itself begin with a "<" that
    // starts no tag. Searching from the position would find that one again and never advance.
    const end = this.#find('<', this.#position + 1);
    const written = this.#html.slice(this.#position, end);
    this.#position = end;
    if (/^[ \t]+$/.test(written) && this.#isBetweenBlocks()) return;
    const text = decodeHtmlEntities(written);
    // Outside all blocks a blank text is dropped; inside one it is kept.
    if (text.trim() !== '' || this.#openBlocks.length > 0) this.#addRun({ text, inline: this.#inline });
  }

  /** Blanks between blocks only lay out the markup, but the blank of `<p> </p>` is a text. */
  #isBetweenBlocks(): boolean {
    // Relies on the position already being behind the blank, so that the next tag can be read
    // there. In `<div> <p>` and `</p> </div>` the blank is layout.
    const previous = this.#previousTag;
    const next = /^<(\/?)([a-z\d]+)/i.exec(this.#html.slice(this.#position, this.#position + 8));
    if (previous === null || next === null) return false;
    const isBlock = (name: string) => blocks.has(name) || lists.has(name);
    const nextName = tagName(next[2] ?? '');
    return isBlock(previous.name) && isBlock(nextName) && (previous.isEnd || next[1] === '');
  }

  /**
   * Gives the length of the HTML when nothing is found. Callers add to the result, which may put
   * the position past the end; `read` stops there as well.
   */
  #find(text: string, from: number): number {
    const found = this.#html.indexOf(text, from);
    return found < 0 ? this.#html.length : found;
  }

  #addRun(run: Partial<HtmlRun>): void {
    this.#runs.push({ text: '', image: null, inline: {}, line: {}, endsLine: false, ...run });
  }

  #readTag(): void {
    // Comments and declarations return before the previous tag is set, so a blank next to one is
    // still judged by the tag before it.
    if (this.#html.startsWith('<!--', this.#position)) {
      this.#position = this.#find('-->', this.#position + 4) + 3;
      return;
    }
    if (this.#html.startsWith('<!', this.#position)) {
      this.#position = this.#find('>', this.#position) + 1;
      return;
    }
    const start = this.#position;
    const tag = this.#parseTag();
    this.#previousTag = tag;
    const written = this.#html.slice(start, this.#position);
    // A whole tag ends with ">" and has no second "<" in it. In `<a href="x>link</a>` the open
    // quote takes all that follows into the value, up to the next quote or the end, and the "<" of
    // `</a>` gives it away. Once set, the flag stays set.
    this.hasSwallowedText ||= written.includes('<', 1) || !written.endsWith('>');
    if (tag.isEnd) this.#closeTag(tag.name);
    else if (tag.name === 'img') this.#addImage(tag);
    else this.#openTag(tag);
  }

  #parseTag(): Tag {
    // Sticky, so it matches only at `lastIndex`. Where ">" follows the name directly there are no
    // attributes, and the tag is done.
    const start = /<(\/?)([^>/ \t\r\n]*)(>?)/y;
    start.lastIndex = this.#position;
    const [, slash = '', name = '', isWhole = ''] = start.exec(this.#html) ?? [];
    const tag = { name: tagName(name), isEnd: slash !== '', isSelfClosing: false, attributes: noAttributes };
    this.#position = start.lastIndex;
    if (isWhole !== '') return tag;
    // Takes one attribute a turn, its value in double quotes, single quotes or none. The closing
    // quote is optional, so an unclosed value still matches. Any character but ">" fits some part
    // of the pattern, so each turn moves on and the loop ends.
    const attribute = /[\s/]*([^=>\s/]*)(?:\s*=\s*(?:"([^"]*)"?|'([^']*)'?|([^>\s]*)))?/y;
    attribute.lastIndex = start.lastIndex;
    const attributes = new Map<string, string>();
    while (attribute.lastIndex < this.#html.length && this.#html[attribute.lastIndex] !== '>') {
      const [, key = '', ...values] = attribute.exec(this.#html) ?? [];
      // The groups that took no part are undefined, while an empty value is "". A key without a
      // value is not stored, and of two equal keys the later one stays.
      const value = values.find(text => text !== undefined);
      if (value !== undefined) attributes.set(key.toLowerCase(), value);
    }
    const end = attribute.lastIndex;
    this.#position = end + 1;
    const isSelfClosing = this.#html
      .slice(Math.max(start.lastIndex, end - 8), end)
      .trimEnd()
      .endsWith('/');
    return { ...tag, isSelfClosing, attributes };
  }

  #addImage({ attributes }: Tag): void {
    const image = sanitizeNoteLinkUrl(decodeHtmlEntities(attributes.get('src') ?? ''));
    const alt = decodeHtmlEntities(attributes.get('alt') ?? '');
    // A refused address leaves no run at all, so its alt text goes too.
    if (image !== null) this.#addRun({ image, inline: alt === '' ? {} : { 'image-alt': alt } });
  }

  #openTag(tag: Tag): void {
    const { name } = tag;
    const mark = marks.get(name);
    if (mark !== undefined) this.#inline = { ...this.#inline, [mark]: true };
    if (name === 'br') this.#breakLine();
    // No end tag will follow, so nothing may be put on the stacks for it.
    if (tag.isSelfClosing) return;
    if (name === 'script' || name === 'style') this.#skipElement(name);
    if (blocks.has(name)) this.#startBlock(tag);
    if (lists.has(name)) this.#list = name;
    if (!nesting.has(name)) return;
    this.#openTags.push(name);
    if (name === 'font' || name === 'a' || name === 'span') {
      this.#outerInline.push(this.#inline);
      this.#inline = { ...this.#inline, ...inlineAttributesOf(tag) };
    }
  }

  #skipElement(name: string): void {
    const end = new RegExp(`</${name}`, 'gi');
    end.lastIndex = this.#position;
    // Without an end tag the rest of the HTML is skipped.
    this.#position = end.exec(this.#html) === null ? this.#html.length : this.#find('>', end.lastIndex) + 1;
  }

  #breakLine(): void {
    // The end of the item already ends its line, so a `br` right before it would add an empty one:
    // `<li>a<br></li>` is a single line.
    const isLastInItem = this.#openTags.at(-1) === 'li' && /^\s*<\/li[\s>]/i.test(this.#ahead());
    if (!isLastInItem) this.#addRun({ inline: this.#inline, line: this.#line, endsLine: true });
  }

  #ahead(): string {
    return this.#html.slice(this.#position, this.#position + 100);
  }

  #startBlock({ attributes }: Tag): void {
    const outer = this.#openBlocks.at(-1);
    if (outer !== undefined) outer.hasBlocks = true;
    // Loose text before the block becomes a line with the attributes of the outer block, so this
    // has to come before the new block changes them. `<div>a<p>b</p></div>` gives the lines "a"
    // and "b".
    this.#endOpenLine(this.#line);
    this.#openBlocks.push({ outerLine: this.#line, firstRun: this.#runs.length, hasBlocks: false });
    this.#line = { ...this.#line, ...blockAttributesOf(attributes) };
  }

  /** Ends the line that is being read. False when none is open. */
  #endOpenLine(line: JsonObject): boolean {
    const last = this.#runs.at(-1);
    if (last === undefined || last.endsLine) return false;
    last.line = { ...last.line, ...line };
    last.endsLine = true;
    return true;
  }

  #closeTag(name: string): void {
    const mark = marks.get(name);
    if (mark !== undefined) {
      // One end tag clears the mark, however often it was set.
      const { [mark]: _, ...others } = this.#inline;
      this.#inline = others;
    }
    // Only the innermost open tag can be closed, which keeps the stacks in step. An end tag out of
    // turn changes nothing here.
    if (this.#openTags.at(-1) !== name) return;
    this.#openTags.pop();
    if (lists.has(name)) this.#list = null;
    else if (blocks.has(name)) this.#closeBlock(name);
    else this.#inline = this.#outerInline.pop() ?? {};
  }

  #closeBlock(name: string): void {
    const block = this.#openBlocks.pop();
    if (block === undefined) return;
    const line = { ...this.#line, ...this.#lineKindOf(name) };
    const [only, ...others] = this.#runs.slice(block.firstRun, block.firstRun + 2);
    // An item with nothing but a blank in it counts as empty. Two runs are enough above to tell
    // whether there is just one.
    if (name === 'li' && only !== undefined && others.length === 0 && only.text.trim() === '') only.text = '';
    const isContainer = block.hasBlocks && (name === 'p' || name === 'div');
    // When the last line has already ended, the block adds a line of its own: `<p></p>` is one
    // empty line, and `<li><p>b</p></li>` gives "b" and then the break of the item. A `p` or `div`
    // that only held other blocks adds none.
    if (!this.#endOpenLine(line) && !isContainer) this.#addRun({ line, endsLine: true });
    this.#line = block.outerLine;
  }

  #lineKindOf(name: string): JsonObject {
    if (name === 'li') return { list: this.#list === 'ol' ? 'ordered' : 'bullet' };
    return name.startsWith('h') ? { header: Number(name.slice(1)) } : {};
  }
}

function tagName(written: string): string {
  // Start and end tags both pass through here, so an `h4` is opened and closed as the same `p`.
  const name = written.toLowerCase();
  return readAs.get(name) ?? name;
}

function inlineAttributesOf({ name, attributes }: Tag): JsonObject {
  if (name === 'a') {
    const link = decodeHtmlEntities(attributes.get('href') ?? '').trim();
    return link === '' ? {} : { link };
  }
  const style = parseStyleDeclarations(attributes.get('style') ?? '');
  const color = style.get('color');
  if (name === 'font') return color === undefined ? {} : { color };
  const background = style.get('background-color');
  const font = (style.get('font-family') ?? '')
    .split(',')[0]
    ?.trim()
    .replace(/^["']|["']$/g, '');
  // A size class wins over the font size in the style.
  const sizeClass = /ql-size-(\d+)/.exec(attributes.get('class') ?? '')?.[1];
  const size = sizeClass === undefined ? parseCssFontSize(style.get('font-size') ?? '') : Number(sizeClass);
  // What is not set is left out rather than set to false, since these attributes are spread over
  // those around the tag and would switch off a mark set there.
  return {
    ...(color === undefined ? {} : { color }),
    ...(background === undefined ? {} : { background }),
    ...(font ? { font } : {}),
    ...(size === null ? {} : { size }),
    ...Object.fromEntries(Object.entries(marksOfStyle(style)).filter(([, isSet]) => isSet)),
  };
}

/** The size in pixels. Null when there is none that a note can have. */
function parseCssFontSize(value: string): number | null {
  const [, number, unit] = /^(\d+(?:\.\d+)?)(px|pt)?$/.exec(value.trim().toLowerCase()) ?? [];
  // 12pt is 12 * 4 / 3 = 16 pixels. Without a match the number is NaN, which fails both
  // comparisons and gives null.
  const size = Math.round(Number(number) * (unit === 'pt' ? 4 / 3 : 1));
  return size >= 1 && size <= 200 ? size : null;
}

function blockAttributesOf(attributes: ReadonlyMap<string, string>): JsonObject {
  const style = parseStyleDeclarations(attributes.get('style') ?? '');
  const classes = (attributes.get('class') ?? '').split(/\s+/);
  const line: Record<string, unknown> = {};
  const align = style.get('text-align')?.toLowerCase() ?? '';
  // Set to undefined on purpose: spread over the outer line, the key removes an alignment that
  // would otherwise be inherited.
  if (align === 'left' || align === 'start') line.align = undefined;
  const margin = Number(/^(\d+(?:\.\d+)?)px$/.exec(style.get('margin-left') ?? '')?.[1]);
  // 100px is 2.38 levels of 42px and gives 2. A missing margin is NaN and fails the comparison, so
  // no indent is set. A `ql-indent` class below replaces the result.
  if (margin <= 8 * indentWidth) line.indent = Math.round(margin / indentWidth);
  for (const value of ['center', 'right', 'justify']) {
    if (align === value || classes.includes(`ql-align-${value}`)) line.align = value;
  }
  const indentClass = classes.find(name => /^ql-indent-[0-8]$/.test(name));
  if (indentClass !== undefined) line.indent = Number(indentClass.slice(-1));
  return line;
}
