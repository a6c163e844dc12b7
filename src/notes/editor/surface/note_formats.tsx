import Embed from 'quill/blots/embed.js';
import { Parchment } from 'quill/core.js';
import { AlignClass } from 'quill/formats/align.js';
import Bold from 'quill/formats/bold.js';
import Header from 'quill/formats/header.js';
import IndentClass from 'quill/formats/indent.js';
import Italic from 'quill/formats/italic.js';
import Link from 'quill/formats/link.js';
import List from 'quill/formats/list.js';
import Strike from 'quill/formats/strike.js';
import Underline from 'quill/formats/underline.js';
import { isScriptAddress } from '../../../richtext/delta/delta_document.ts';

const { Attributor, Scope } = Parchment;

/**
 * An attribute that is drawn by a style. The stored value stands beside it, since the browser would give the style back
 * in another form.
 */
class StyledAttributor extends Attributor {
  constructor(
    name: string,
    private readonly property: string,
    private readonly styleOf: (value: string) => string = value => value,
  ) {
    super(name, `data-note-${name}`, { scope: Scope.INLINE });
  }

  override add(node: HTMLElement, value: unknown): boolean {
    node.style.setProperty(this.property, this.styleOf(String(value)));
    return super.add(node, value);
  }

  override remove(node: HTMLElement): void {
    node.style.removeProperty(this.property);
    if (node.style.length === 0) node.removeAttribute('style');
    super.remove(node);
  }

  override value(node: HTMLElement): unknown {
    const value: string = super.value(node);
    return /^\d+$/.test(value) ? Number(value) : value;
  }
}

const namedSizes = new Map([
  ['small', '0.75em'],
  ['large', '1.5em'],
  ['huge', '2.5em'],
]);

class NoteLink extends Link {
  static override sanitize(url: string): string {
    return isScriptAddress(url) ? NoteLink.SANITIZED_URL : url;
  }
}

/** A list item whose number or dot has the size and font of its first word. */
class NoteListItem extends List {
  private endedLevels = '';

  override optimize(context: Record<string, unknown>): void {
    super.optimize(context);
    const first = this.children.head?.domNode;
    const { fontSize, fontFamily } = first instanceof HTMLElement ? first.style : noStyle;
    const mark = this.uiNode?.style;
    if (mark && mark.fontSize !== fontSize) mark.fontSize = fontSize;
    if (mark && mark.fontFamily !== fontFamily) mark.fontFamily = fontFamily;
    this.endNumbers();
  }

  /** Lets a dot end the numbers of its level, as in all texts that are made of a note. */
  private endNumbers(): void {
    const { list, indent = 0 } = this.formats();
    const ended = list === 'bullet' ? levels.slice(Number(indent)).join(' ') : '';
    if (ended === this.endedLevels || !(this.domNode instanceof HTMLElement)) return;
    this.endedLevels = ended;
    this.domNode.style.counterSet = ended;
  }
}

const noStyle = { fontSize: '', fontFamily: '' };

/** Names of the counters in the editor's own styles. */
const levels = Array.from({ length: 10 }, (_, level) => `list-${level}`);

/** The functions that fetch the pictures of an editor, by its scroll. */
export const pictureViews = new WeakMap<object, (picture: HTMLElement) => void>();

/** A picture, known by its address alone: the browser itself may not fetch it. */
class NotePicture extends Embed {
  static override blotName = 'image';
  static override tagName = 'SPAN';
  static override className = 'note-picture';

  static override create(address: unknown): Node {
    const node = document.createElement('span');
    node.className = 'note-picture';
    node.dataset.address = String(address);
    node.append(document.createElement('span'));
    return node;
  }

  static override value(node: HTMLElement): unknown {
    return node.dataset.address ?? '';
  }

  static override formats(node: HTMLElement): unknown {
    const { alt } = node.dataset;
    return alt ? { 'image-alt': alt } : {};
  }

  override attach(): void {
    super.attach();
    if (this.domNode instanceof HTMLElement) pictureViews.get(this.scroll)?.(this.domNode);
  }

  override format(name: string, value: unknown): void {
    if (name !== 'image-alt') super.format(name, value);
    else if (this.domNode instanceof HTMLElement) this.domNode.dataset.alt = String(value ?? '');
  }
}

export const noteFormats = {
  'formats/bold': Bold,
  'formats/italic': Italic,
  'formats/underline': Underline,
  'formats/strike': Strike,
  'formats/header': Header,
  'formats/list': NoteListItem,
  'formats/indent': IndentClass,
  'formats/align': AlignClass,
  'formats/link': NoteLink,
  'formats/image': NotePicture,
  'formats/color': new StyledAttributor('color', 'color'),
  'formats/background': new StyledAttributor('background', 'background-color'),
  'formats/font': new StyledAttributor('font', 'font-family'),
  'formats/size': new StyledAttributor('size', 'font-size', size => namedSizes.get(size) ?? `${size}px`),
};
