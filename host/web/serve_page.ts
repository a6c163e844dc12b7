import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Access } from './access.ts';
import type { FrontFile } from './front_files.ts';

const contentPolicy = [
  "default-src 'self'",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "font-src 'self' data:",
  // Material UI writes its styles into the page.
  "style-src 'self' 'unsafe-inline'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

const headers = {
  'Content-Security-Policy': contentPolicy,
  'Cross-Origin-Resource-Policy': 'same-origin',
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
};

const refusal = `请用启动时显示的地址打开Corvel日历。
Please open Corvel日历 at the address that was shown when it started.
`;

/**
 * Answers with a file of the front end. Any other path is one of the app's own pages, which the app itself finds. Gives
 * false for whoever may not have them.
 */
export async function servePage(
  request: IncomingMessage,
  response: ServerResponse,
  access: Access,
  files: ReadonlyMap<string, FrontFile>,
): Promise<boolean> {
  const isOpening = access.bringsKey(request);
  if (!isOpening && !access.hasCookie(request)) {
    response.writeHead(403, { ...headers, 'Content-Type': 'text/plain; charset=utf-8' }).end(refusal);
    return false;
  }
  const [path = '/'] = request.url?.split('?') ?? [];
  const file = files.get(path) ?? files.get('/index.html');
  if (!file) throw new Error('The front end is not built');
  const content = await file.read();
  response
    .writeHead(200, {
      ...headers,
      ...(isOpening && { 'Set-Cookie': access.newCookie }),
      'Cache-Control': file.isLasting ? 'private, max-age=31536000, immutable' : 'no-cache',
      'Content-Type': file.type,
      'Content-Length': content.length,
    })
    .end(content);
  return true;
}
