import type { IncomingMessage, ServerResponse } from 'node:http';
import { pagePolicy } from '../../src/platform/page_policy.ts';
import type { Access } from './access.ts';
import { type FrontEnd, hashForBrowser, pageType } from './front_files.ts';

const headers = {
  'Content-Security-Policy': pagePolicy,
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
  cookies: string,
  { files, importMap }: FrontEnd,
): Promise<boolean> {
  const isOpening = access.mayOpen(request);
  if (!isOpening && !access.mayLoad(request)) {
    response
      .writeHead(403, { ...headers, 'Content-Type': 'text/plain; charset=utf-8', Connection: 'close' })
      .end(refusal);
    return false;
  }
  const [path = '/'] = request.url?.split('?') ?? [];
  const file = files.get(path) ?? files.get('/index.html');
  if (!file) throw new Error('The front end is not built');
  const isPage = file.type === pageType;
  const content = isPage ? withImportMap(await file.read(), importMap) : await file.read();
  response
    .writeHead(200, {
      ...headers,
      ...(isPage && { 'Content-Security-Policy': `${pagePolicy}; ${scriptPolicy(importMap)}` }),
      ...(isOpening && { 'Set-Cookie': [access.newCookie, ...lastingCookies(cookies)] }),
      // The next start has another address: each would leave a copy behind.
      'Cache-Control': 'no-store',
      'Content-Type': file.type,
      'Content-Length': content.length,
    })
    .end(content);
  return true;
}

/** The cookies of the last start, which had another name. */
function lastingCookies(cookies: string): string[] {
  return cookies
    .split('; ')
    .filter(cookie => /^\w+=[^\s;,]+$/.test(cookie))
    .map(cookie => `${cookie}; Path=/; SameSite=Strict`);
}

function withImportMap(page: Uint8Array, importMap: string): Buffer {
  const head = '<head>';
  const script = `<script type="importmap">${importMap}</script>`;
  return Buffer.from(
    Buffer.from(page)
      .toString()
      .replace(head, head + script),
  );
}

/** Of all scripts in the page itself, only the import map may count. */
function scriptPolicy(importMap: string): string {
  return `script-src 'self' '${hashForBrowser(importMap)}'`;
}
