import { SaxesParser, type SaxesTagPlain } from 'saxes';
import { FormatError } from '../text/format_error.ts';

const charactersAtOnce = 16 * 1024;
/** How many texts and elements one found element may hold. Only one is in memory at a time. */
const mostParts = 100_000;

/** An element with its content. Names count without their prefixes. */
export class XmlElement {
  readonly children: (XmlElement | string)[] = [];
  readonly name: string;

  constructor(private readonly tag: Pick<SaxesTagPlain, 'name' | 'attributes'>) {
    this.name = localName(tag.name);
  }

  attribute(name: string): string | null {
    const { attributes } = this.tag;
    const key = Object.keys(attributes).find(one => localName(one) === name);
    return attributes[key ?? ''] ?? null;
  }

  /** All text within the element, however deep. */
  get text(): string {
    return this.children.map(child => (typeof child === 'string' ? child : child.text)).join('');
  }

  /** The elements of this name within it, however deep. */
  elements(name: string): readonly XmlElement[] {
    return this.children.flatMap(child => {
      if (typeof child === 'string') return [];
      return child.name === name ? child : child.elements(name);
    });
  }
}

/**
 * The elements of this name in a document, one after the other. Throws a `FormatError` for a document that is not
 * well-formed, and for one with entities of its own, which could grow without end.
 */
export function* xmlElements(document: string, name: string): Generator<XmlElement, void> {
  const parser = new SaxesParser();
  const open: XmlElement[] = [];
  let found: XmlElement[] = [];
  let parts = 0;
  const add = (part: XmlElement | string) => {
    if (++parts > mostParts) throw new FormatError('内容过大');
    open.at(-1)?.children.push(part);
  };
  parser.on('error', ({ message }) => {
    throw new FormatError(`内容格式不正确（${message}）`);
  });
  parser.on('opentag', tag => {
    const isWithin = open.length > 0;
    if (!isWithin && localName(tag.name) !== name) return;
    const element = new XmlElement(tag);
    add(element);
    open.push(element);
  });
  parser.on('text', text => open.length > 0 && add(text));
  parser.on('cdata', text => open.length > 0 && add(text));
  parser.on('closetag', () => {
    const element = open.pop();
    if (!element || open.length > 0) return;
    found.push(element);
    parts = 0;
  });

  for (let at = 0; at < document.length; at += charactersAtOnce) {
    parser.write(document.slice(at, at + charactersAtOnce));
    yield* found;
    found = [];
  }
  parser.close();
}

function localName(name: string): string {
  return name.slice(name.indexOf(':') + 1);
}
