import { inTurns } from '../../base/async/in_turns.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { XmlElement, xmlElements } from '../../base/xml/xml_elements.ts';
import { resolveHref } from './addresses.ts';
import type { DavAnswer } from './caldav_http.ts';

/** How many parts are read before the window can draw again. */
const resourcesPerTurn = 50;

/** What a server says of one calendar, event or user. */
export class DavResource {
  /** The whole address. */
  readonly url: string;
  /** 200 unless the server says something else of all of it, such as 404 of what is gone. */
  readonly status: number;
  /** The address as the server has written it. */
  readonly href: string;
  private readonly found: readonly XmlElement[];

  constructor(response: XmlElement, base: string) {
    this.href = child(response, 'href')?.text.trim() ?? '';
    this.url = resolveHref(this.href, base);
    this.status = statusOf(response);
    const parts = children(response, 'propstat').filter(part => statusOf(part) === 200);
    this.found = parts.flatMap(part => children(part, 'prop')).flatMap(prop => elementsIn(prop));
  }

  /** A property, if the server has found it. Names count without their prefixes, which each server chooses. */
  property(name: string): XmlElement | null {
    return this.found.find(property => property.name === name) ?? null;
  }

  /** The text of a property, trimmed; empty without it. */
  text(name: string): string {
    return this.property(name)?.text.trim() ?? '';
  }
}

export interface Multistatus {
  readonly resources: readonly DavResource[];
  /** Whether the server has told all. If not, what is not named may still be there. */
  readonly isWhole: boolean;
}

/** Reads what a calendar server answers. Fails with a `FormatError` where that breaks off. */
export async function readMultistatus({ text, url }: DavAnswer): Promise<Multistatus> {
  // A sign-in page is XML, too, and would pass for an answer that names nothing.
  if (!/<(?:[\w.-]+:)?multistatus[\s/>]/.test(text)) throw new FormatError('不是 multistatus');
  const resources: DavResource[] = [];
  const responses = xmlElements(text, 'response');
  await inTurns(responses, response => resources.push(new DavResource(response, url)), resourcesPerTurn);
  return { resources, isWhole: resources.every(({ status }) => status !== 507) };
}

/** The elements of this name that lie directly in another one. */
export function children(element: XmlElement, name: string): readonly XmlElement[] {
  return elementsIn(element).filter(one => one.name === name);
}

function child(element: XmlElement, name: string): XmlElement | null {
  return children(element, name)[0] ?? null;
}

function elementsIn({ children }: XmlElement): readonly XmlElement[] {
  return children.filter(one => one instanceof XmlElement);
}

/** The number in a line such as "HTTP/1.1 404 Not Found"; 200 without one. */
function statusOf(element: XmlElement): number {
  const line = child(element, 'status')?.text ?? '';
  return Number(/\s(\d{3})(?:\s|$)/.exec(line)?.[1] ?? 200);
}
