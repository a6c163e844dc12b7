import { SaxesParser, type SaxesTagPlain } from 'saxes';
import { FormatError } from '../text/format_error.ts';

const charactersAtOnce = 16 * 1024;
/** Only one of them is held at a time, so that a long document needs little memory. */
const mostParts = 100_000;

/** What stands between two tags. Names count without their prefixes. */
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

  /** All that is written within it. */
  get text(): string {
    return this.children.map(child => (typeof child === 'string' ? child : child.text)).join('');
  }

  /** Those of this name that lie within it, however deep. */
  elements(name: string): readonly XmlElement[] {
    return this.children.flatMap(child => {
      if (typeof child === 'string') return [];
      return child.name === name ? child : child.elements(name);
    });
  }
}

/**
 * The elements of this name, one after the other. A document that is not well-formed is a `FormatError`, also one with
 * entities of its own, which could grow without end.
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
