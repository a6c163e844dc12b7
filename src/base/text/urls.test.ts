import { expect, test } from 'vitest';
import { findUrlSpansInText, normalizeLinkUrl, sanitizeNoteLinkUrl } from './urls.ts';

test.each([
  ['会议 https://m.example.com/j/1，密码123', ['https://m.example.com/j/1']],
  ['见“https://a.example/x”或《https://b.example/y》。', ['https://a.example/x', 'https://b.example/y']],
  ['(https://a.example/x). HTTPS://B.example!', ['https://a.example/x', 'HTTPS://B.example']],
  ['https://zh.example.org/wiki/春节·习俗 很长', ['https://zh.example.org/wiki/春节·习俗']],
  ['www.a.example（www.b.example）awww.c.example：www.d.example', ['www.a.example', 'www.b.example']],
  ['没有地址 www... https://', []],
])('finds the addresses in %j', (text, urls) => {
  const spans = findUrlSpansInText(text);
  expect(spans.map(span => span.url)).toEqual(urls);
  expect(spans.map(span => text.slice(span.start, span.end))).toEqual(urls);
});

test('a long row of dots in an address holds nothing up', () => {
  const address = `https://a.example/${'.'.repeat(1_000_000)}x`;
  expect(findUrlSpansInText(address)).toEqual([{ start: 0, end: address.length, url: address }]);
});

test('an address without a scheme opens over https', () => {
  expect(normalizeLinkUrl(' www.example.com。')).toBe('https://www.example.com');
  expect(normalizeLinkUrl('HTTP://example.com')).toBe('HTTP://example.com');
});

test('only plain web addresses are pictures to load', () => {
  const longest = `https://example.com/${'a'.repeat(32_748)}`;
  const accepted = [
    'https://example.com/图.png?a=b#c',
    'HTTP://example.com:8080',
    'http://[::1]/a.png',
    longest,
  ];
  expect(accepted.map(sanitizeNoteLinkUrl)).toEqual(accepted);
  expect(sanitizeNoteLinkUrl(' https://example.com ')).toBe('https://example.com');

  const refused = [
    `${longest}a`,
    'file:///etc/passwd',
    '/a.png',
    'javascript:alert(1)',
    'https:///a.png',
    'http:a.com',
    'https://:80/a.png',
    'https://user:secret@example.com',
    'https://example.com/a b',
    'https://example.com/\u0001',
    'https://example.com/<',
    'https://example.com\\a',
    'https://example.com:port',
    7,
  ];
  expect(refused.map(sanitizeNoteLinkUrl)).toEqual(refused.map(() => null));
});
