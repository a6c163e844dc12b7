import { once } from 'node:events';
import { createServer } from 'node:http';
import { buildApp } from '../../scripts/build.mjs';
import { readAppFiles } from '../../service/app/app_files.ts';
import { contentTypeOf } from '../../src/platform/content_types.ts';

/** The files of each build. There are hundreds, which many servers of a process hand out. */
const appFiles = new Map<string, ReturnType<typeof readAppFiles>>();

/** Hands out the built app as plain files. At `/blank` there is a page without a script. */
export async function startPhoneServer(
  build = process.env.APP_BUILD,
): Promise<{ readonly address: string } & Disposable> {
  const folder = build ?? (await buildApp());
  const reading = appFiles.get(folder) ?? readAppFiles(folder);
  appFiles.set(folder, reading);
  const { files } = await reading;
  const server = createServer(({ url = '/' }, response) => {
    const [path = '/'] = url.split('?');
    const isForGood = path.includes('/assets/');
    response
      .writeHead(200, {
        'Content-Type': contentTypeOf(files.has(path) && path !== '/' ? path : 'index.html'),
        'Cache-Control': isForGood ? 'max-age=31536000, immutable' : 'no-cache',
      })
      .end(path === '/blank' ? '' : (files.get(path) ?? files.get('/')));
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const bound = server.address();
  return {
    address: `http://localhost:${typeof bound === 'object' ? bound?.port : ''}`,
    [Symbol.dispose]() {
      server.close();
      server.closeAllConnections();
    },
  };
}
