import { daysOffAddress } from '../../src/app/updates/ask_days_off.ts';
import { contentTypeOf } from '../../src/platform/content_types.ts';
import { pagePolicy } from '../../src/platform/page_policy.ts';
import { airQualityAddress, forecastAddress } from '../../src/weather/forecast/ask_forecast.ts';
import { open, type Routes } from '../web/call.ts';
import { FileAnswer } from '../web/plain_answer.ts';
import { readAppFiles } from './app_files.ts';

/** Public ones, which let every page ask them. */
const others = [forecastAddress, airQualityAddress, daysOffAddress].map(address => new URL(address).origin);

const headers = {
  // SQLite is a program for browsers.
  'content-security-policy': `${pagePolicy}; script-src 'self' 'wasm-unsafe-eval'; connect-src 'self' ${others.join(' ')}`,
  'cross-origin-resource-policy': 'same-origin',
  'referrer-policy': 'no-referrer',
};

/** Each file of the built app, for phones. */
export async function appPages(build: string): Promise<Routes> {
  const files = await readAppFiles(build);
  return Object.fromEntries(
    [...files].map(([path, content]) => {
      const type = contentTypeOf(path === '/' ? 'index.html' : path);
      // Their names hold a hash of what is in them.
      const isForGood = /^\/(phone\/)?assets\//.test(path);
      const answer = new FileAnswer(content, {
        ...headers,
        'content-type': type,
        'cache-control': isForGood ? 'max-age=31536000, immutable' : 'no-cache',
      });
      return [`GET ${path}`, open(() => answer)];
    }),
  );
}
