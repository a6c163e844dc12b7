/*
 * Checks fetchPicture against scripted answers and a clock moved by hand: what counts as a
 * picture, how redirects end, what the time limit covers and which drawings are refused. Each test
 * has its own TestHttp, but the clock is shared.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../../host/testing/manual_clock.ts';
import { TestHttp } from '../../../../host/testing/test_http.ts';
import { fetchPicture } from './fetch_picture.ts';

const clock = new ManualClock(0);
const png = { headers: { 'content-type': 'image/png' }, body: new Uint8Array([1, 2]) };
const to = (location: string) => ({ status: 302, headers: { location } });

test('follows a picture to where it is, and takes nothing else for one', async () => {
  const http = new TestHttp();
  http.on('GET https://a.cn/moved', () => to('/b.png'));
  http.on('GET https://a.cn/b.png', () => png);
  http.on('GET https://a.cn/page', () => ({ headers: { 'content-type': 'text/html' } }));
  http.on('GET https://a.cn/loop', () => to('/loop'));
  http.on('GET https://a.cn/file', () => to('file:///etc/passwd'));
  expect(await fetchPicture({ http, clock }, 'https://a.cn/moved')).toEqual({
    type: 'image/png',
    bytes: png.body,
  });
  // The loop is asked six times, for redirects 0 to 5, before it fails. The word 'picture' is
  // common to the errors that fetchPicture throws itself.
  for (const path of ['page', 'loop', 'file']) {
    await expect(fetchPicture({ http, clock }, `https://a.cn/${path}`)).rejects.toThrow('picture');
  }
  // An address may lead to the reader's own router, or to a body that never ends.
  expect(http.requests.every(({ isOnlyOutside, signal }) => isOnlyOutside && signal?.aborted)).toBe(true);
});

test('one that is not there after 15 seconds in all is not waited for', async () => {
  const http = new TestHttp();
  http.on('GET https://a.cn/slow', () => to('/picture'));
  http.on('GET https://a.cn/picture', () => {
    // The time passes during the second request, so the limit must span the redirect and not start
    // again with it.
    clock.advance(15_000);
    return png;
  });
  await expect(fetchPicture({ http, clock }, 'https://a.cn/slow')).rejects.toThrow('15000 ms');
});

test('a drawing that would keep the window busy is no picture', async () => {
  const http = new TestHttp();
  // Sizes count repeated parts. In nested, level 1 has 1 + 10 = 11 elements, level 2 has 1 + 10 ×
  // (1 + 11) = 121, and level 5 reaches 122,221, far above 20,000. In usual, each use counts 2,
  // and the group that repeats itself ends at 3, about 2,000 in all.
  const drawings = {
    many: '<rect/>'.repeat(30_000),
    nested: [1, 2, 3, 4, 5]
      .map(level => `<g id="a${level}">${`<use xlink:href="#a${level - 1}"/>`.repeat(10)}</g>`)
      .join(''),
    // Formulas are written like this.
    usual: `<path id="x"/>${'<use xlink:href="#x"/>'.repeat(1_000)}<g id="y"><use href="#y"/></g>`,
  };
  const outcomes = Object.entries(drawings).map(async ([name, body]) => {
    const headers = { 'content-type': 'image/svg+xml' };
    http.on(`GET https://a.cn/${name}`, () => ({ headers, body: `<svg>${body}</svg>` }));
    return fetchPicture({ http, clock }, `https://a.cn/${name}`).then(
      () => name,
      () => null,
    );
  });
  expect(await Promise.all(outcomes)).toEqual([null, null, 'usual']);
});
