import { expect, test } from 'vitest';
import { TestHttp } from '../../../../host/testing/test_http.ts';
import { fetchPicture } from './fetch_picture.ts';

const png = { headers: { 'content-type': 'image/png' }, body: new Uint8Array([1, 2]) };
const to = (location: string) => ({ status: 302, headers: { location } });

test('follows a picture to where it is, and takes nothing else for one', async () => {
  const http = new TestHttp();
  http.on('GET https://a.cn/moved', () => to('/b.png'));
  http.on('GET https://a.cn/b.png', () => png);
  http.on('GET https://a.cn/page', () => ({ headers: { 'content-type': 'text/html' } }));
  http.on('GET https://a.cn/loop', () => to('/loop'));
  http.on('GET https://a.cn/file', () => to('file:///etc/passwd'));
  expect(await fetchPicture(http, 'https://a.cn/moved')).toEqual({ type: 'image/png', bytes: png.body });
  for (const path of ['page', 'loop', 'file']) {
    await expect(fetchPicture(http, `https://a.cn/${path}`)).rejects.toThrow('picture');
  }
});
