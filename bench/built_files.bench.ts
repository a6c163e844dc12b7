import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { buildApp } from '../scripts/build.mjs';
import type { Bench } from './harness.ts';

/** What the browser reads before the first frame, and what there is to fetch in all. */
export const bench: Bench = async () => {
  const front = join(process.env.APP_BUILD ?? (await buildApp()), 'front');
  const page = await readFile(join(front, 'index.html'), 'utf8');
  const first = [...page.matchAll(/(?:src|href)="\/(assets\/[^"]+)"/g)].map(([, path = '']) => path);
  const all = (await readdir(join(front, 'assets'))).map(name => `assets/${name}`);
  for (const [name, files] of [
    ['of the first page', first],
    ['in all', all],
  ] as const) {
    for (const [kind, ending] of [
      ['scripts', '.js'],
      ['style sheets', '.css'],
    ] as const) {
      const sizes = await Promise.all(
        files.filter(file => file.endsWith(ending)).map(async file => (await stat(join(front, file))).size),
      );
      const total = sizes.reduce((sum, size) => sum + size, 0) / 1e3;
      console.log(`${total.toFixed(0).padStart(9)} KB             ${sizes.length} ${kind} ${name}`);
    }
  }
};
