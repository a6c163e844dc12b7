import { FormatError } from '../../base/text/format_error.ts';
import { xmlDocument, xmlTag } from '../../base/xml/write_xml.ts';
import { HttpError } from '../../platform/http.ts';
import type { CalDavHttp } from './caldav_http.ts';
import type { Credentials } from './digest.ts';
import { type Multistatus, readMultistatus } from './multistatus.ts';

/** Thrown when a server has answered, and not what it was asked. */
export class DavStatusError extends Error {
  override readonly name = 'DavStatusError';

  constructor(
    readonly status: number,
    message = `HTTP ${status}`,
  ) {
    super(message);
  }
}

/** Whether the server is out of reach, refuses or cannot be understood: it may do better the next time. */
export function isServerError(error: unknown): boolean {
  return error instanceof DavStatusError || error instanceof HttpError;
}

interface DavQuestion {
  readonly method: 'PROPFIND' | 'REPORT';
  readonly url: string;
  /** 0: the address itself, 1: also what lies in it. */
  readonly depth?: 0 | 1;
  /** The one element of the document: `davTag`. */
  readonly body: string;
}

const namespaces = {
  'xmlns:d': 'DAV:',
  'xmlns:c': 'urn:ietf:params:xml:ns:caldav',
  'xmlns:s': 'http://calendarserver.org/ns/',
  'xmlns:a': 'http://apple.com/ns/ical/',
};

/** The outermost element of a question: "d:" stands for WebDAV, "c:" for CalDAV, "s:" and "a:" for what others added. */
export function davTag(name: string, ...content: readonly string[]): string {
  return xmlTag(name, namespaces, ...content);
}

/**
 * Asks a server. Fails with a `DavStatusError` where it refuses or cannot be understood, with an `HttpError` where it
 * is silent.
 */
export async function askServer(
  http: CalDavHttp,
  account: Credentials,
  { method, url, depth, body }: DavQuestion,
): Promise<Multistatus> {
  const headers = {
    'content-type': 'text/xml; charset=utf-8',
    prefer: 'return-minimal',
    ...(depth !== undefined && { depth: String(depth) }),
  };
  const answer = await http.send({ method, url, headers, body: [...xmlDocument([body])].join('') }, account);
  const { status } = answer;
  if (status < 200 || status > 299) throw new DavStatusError(status);
  try {
    return await readMultistatus(answer);
  } catch (error) {
    throw error instanceof FormatError ? new DavStatusError(status, error.message) : error;
  }
}
