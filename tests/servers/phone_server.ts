import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { extname, join } from 'node:path';
import { buildApp } from '../../scripts/build.mjs';

const types: Readonly<Record<string, string>> = {
  '.css': 'text/css',
  '.js': 'text/javascript',
  '.wasm': 'application/wasm',
};

const policy = [
  "default-src 'self'",
  "img-src 'self' data: blob:",
  "style-src 'self' 'unsafe-inline'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "connect-src 'self' http://127.0.0.1:*",
].join('; ');

/** Hands out the built app as files and nothing else. At `/blank` there is a page without a script. */
export async function startPhoneServer(): Promise<{ readonly address: string } & Disposable> {
  const build = process.env.APP_BUILD ?? (await buildApp());
  const server = createServer(async ({ url = '/' }, response) => {
    const path = url.split('?')[0] ?? '/';
    const folder = path.startsWith('/phone/') ? build : join(build, 'front');
    const file = await readFile(join(folder, path)).catch(() => null);
    const page = path === '/blank' ? '' : await readFile(join(build, 'front', 'index.html'), 'utf8');
    const type = file ? types[extname(path)] : 'text/html; charset=utf-8';
    response
      .writeHead(200, {
        'Content-Type': type ?? 'application/octet-stream',
        'Content-Security-Policy': policy,
      })
      .end(file ?? page.replace('<html', '<html data-device="browser"'));
  }).listen(0, '127.0.0.1');
  await new Promise(resolve => server.once('listening', resolve));
  const bound = server.address();
  return {
    address: `http://localhost:${typeof bound === 'object' ? bound?.port : ''}`,
    [Symbol.dispose]() {
      server.close();
      server.closeAllConnections();
    },
  };
}
