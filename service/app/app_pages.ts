import { daysOffAddress } from '../../src/app/updates/ask_days_off.ts';
import { contentTypeOf } from '../../src/platform/content_types.ts';
import { pagePolicy } from '../../src/platform/page_policy.ts';
import { airQualityAddress, forecastAddress } from '../../src/weather/forecast/ask_forecast.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import { FileAnswer } from '../web/plain_answer.ts';
import { readAppFiles } from './app_files.ts';

/** Public servers that answer any page. The app on a phone asks them by itself. */
const others = [forecastAddress, airQualityAddress, daysOffAddress].map(address => new URL(address).origin);

/** Each file of the built app, for phones. */
export async function appPages(build: string): Promise<Routes> {
  const { version, files, firstScriptHash } = await readAppFiles(build);
  // SQLite is WebAssembly, which a page may run only with this word.
  const scripts = `script-src 'self' 'wasm-unsafe-eval' '${firstScriptHash}'`;
  const policy = `${pagePolicy}; ${scripts}; connect-src 'self' ${others.join(' ')}`;
  return Object.fromEntries(
    [...files].map(([path, content]) => {
      const type = contentTypeOf(path === '/' ? 'index.html' : path);
      const headers = {
        // Scripts and styles of the page need no policy of their own. With hundreds of files, it would be a good part
        // of their size.
        ...(!/^\/assets\/.*(js|css)$/.test(path) && { 'content-security-policy': policy }),
        'referrer-policy': 'no-referrer',
        'cross-origin-resource-policy': 'same-origin',
        'content-type': type,
      };
      const lasting = new FileAnswer(content, { ...headers, 'cache-control': 'max-age=31536000, immutable' });
      const passing = new FileAnswer(content, { ...headers, 'cache-control': 'no-cache' });
      const answer = ({ query }: Call) => (isPart(path) || query.has(version) ? lasting : passing);
      return [`GET ${path}`, open(answer)];
    }),
  );
}

/** Whether the name of a file holds a hash of its content. */
function isPart(path: string): boolean {
  return /^\/(phone\/)?assets\//.test(path);
}
