/*
 * Runs downloadIcs against a feed server and against scripted answers of a test device, and
 * compares the text or error message that comes out. Each test starts with its own device, server
 * and list of logged words, which some tests search for parts of the address. The device's clock
 * is moved on while a download is pending, so retries and time limits take little real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { FeedServer, feedOf, type Manner } from '../../../tests/harness/feed_server.ts';
import { decodeIcsBytes } from '../../exchange/ics/read/decode_ics.ts';
import { downloadIcs } from './download_ics.ts';

const lessons = feedOf(['UID:maths', 'SUMMARY:数学', 'DTSTART:20250618T090000']);

let device: TestDevice;
let server: FeedServer;
let logged: string[];

beforeEach(async () => {
  logged = [];
  const log = (...words: unknown[]) => void logged.push(words.join(' '));
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(log);
  device = await createTestDevice();
  server = await FeedServer.start();
});
afterEach(async () => {
  await server[Symbol.asyncDispose]();
  await device.dispose();
});

/** The text at an address, or what the user reads instead. All waiting is over in no time. */
async function download(address: string): Promise<string> {
  const ended = downloadIcs(device, address).then(
    ({ bytes, charset }) => decodeIcsBytes(bytes, charset),
    ({ message }) => message,
  );
  // The retries and the time limit wait on this clock. At 250 ms a tick, the limit of 12,000 ms is
  // reached after 48 ticks, about a quarter of a second.
  const waiting = setInterval(() => device.clock.advance(250), 5);
  return ended.finally(() => clearInterval(waiting));
}

// A 503 is asked again up to three times, so two of them before the file still end well. A 500
// fails at once.
test.each<readonly [Manner[], string]>([
  [['whole'], lessons],
  [['gbk'], lessons],
  [['moved'], lessons],
  [[503, 503, 'whole'], lessons],
  [[503], '下载失败，HTTP 503'],
  [[404], '无法找到链接所指向的日历文件（404）。'],
  [[403], '无权限访问该日历（403）。'],
  [[500], '下载失败，HTTP 500'],
  [['broken'], '网络连接失败。'],
  [['after20s'], '连接超时，请稍后重试。'],
])('a server that answers %s', async (manners, outcome) => {
  server.publish('/secret.ics', lessons, ...manners);
  expect(await download(`${server.url.replace('http', 'webcal')}/secret.ics?token=x1y2`)).toBe(outcome);
  expect(logged.join('\n')).not.toMatch(/secret|x1y2|数学/);
});

test.each([
  ['', '链接格式不正确。'],
  ['ftp://example.com/a.ics', '链接格式不正确。'],
  ['https://example.com/a.ics', '网络连接失败。'],
])('the address "%s"', async (address, message) => {
  expect(await download(address)).toBe(message);
});

// The first is refused by its header before the body is read, the second while its pieces are
// counted.
test.each([
  ['packed', { headers: { 'content-length': '60000000' }, body: lessons }],
  ['unpacked', { body: lessons.padEnd(50_000_001) }],
])('a file that is too large %s is not read', async (_, answer) => {
  device.http.on('GET https://school.cn/a', () => answer);
  expect(await download('https://school.cn/a')).toBe('日历文件过大（超过 50 MB），无法订阅。');
});

test('the way leads to https and never back, and a password stays with its host', async () => {
  const leads = (from: string, to: string) =>
    device.http.on(`GET ${from}`, () => ({ status: 301, headers: { location: to } }));
  leads('http://me:pw@school.cn/a', 'https://school.cn/b');
  leads('https://me:pw@school.cn/b', 'https://files.cn/c');
  // A step from https down to http is not followed, so the 301 before it becomes the outcome.
  leads('https://files.cn/c', 'http://files.cn/d');
  device.http.on('GET http://files.cn/d', () => ({ body: lessons }));
  expect(await download('webcal://me:pw@school.cn/a')).toBe('下载失败，HTTP 301');
  expect(device.http.requests.map(({ url }) => url)).toEqual([
    'http://me:pw@school.cn/a',
    'https://me:pw@school.cn/b',
    'https://files.cn/c',
  ]);
  expect(logged.join('\n')).not.toContain('pw');
});
