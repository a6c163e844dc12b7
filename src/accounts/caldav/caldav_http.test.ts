import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { TestHttp } from '../../../host/testing/test_http.ts';
import { HttpError } from '../../platform/http.ts';
import { CalDavHttp } from './caldav_http.ts';

const account = { username: '安娜', password: '密"码' };
const question = { method: 'PROPFIND', url: 'https://dav.example.com.cn/a?b' };

test.each([
  ['https://dav.example.com.cn/b', true],
  ['/b', true],
  ['https://p7.example.com.cn/b', true],
  ['http://dav.example.com.cn/b', false],
  ['https://other.com.cn/b', false],
  ['https://example.com.cn.evil.com/http://dav.example.com.cn/', false],
])('a redirect to %s', async (location, isFollowed) => {
  const http = new TestHttp();
  http.on('PROPFIND *', ({ url }) =>
    url === question.url ? { status: 302, headers: { location } } : { status: 207, body: '<a/>' },
  );
  const answer = await new CalDavHttp(http).send(question, account);
  expect([answer.status, http.requests.length]).toEqual(isFollowed ? [207, 2] : [302, 1]);
});

test('the fourth redirect of a row is not followed', async () => {
  const http = new TestHttp();
  http.on('PROPFIND *', () => ({ status: 301, headers: { location: 'https://dav.example.com.cn/again' } }));
  expect((await new CalDavHttp(http).send(question, account)).status).toBe(301);
  expect(http.requests).toHaveLength(4);
});

test('a server at home may have made its certificate itself once the user says so', async () => {
  const http = new TestHttp();
  http.on('PROPFIND *', ({ trustPrivateNetworkCertificates }) => {
    if (!trustPrivateNetworkCertificates) throw new HttpError('certificate', 'Nobody vouches for it');
    return { status: 207 };
  });
  const settings = { trustPrivateNetworkCertificates: false };
  const client = new CalDavHttp(http, settings);
  await expect(client.send(question, account)).rejects.toMatchObject({ kind: 'certificate' });
  settings.trustPrivateNetworkCertificates = true;
  expect((await client.send(question, account)).status).toBe(207);
});

test.each([
  ['MD5', 'md5'],
  ['SHA-256', 'sha256'],
])('a server that wants no password but a digest by %s', async (algorithm, name) => {
  const http = new TestHttp();
  const hash = (...parts: readonly string[]) => createHash(name).update(parts.join(':')).digest('hex');
  const secret = hash(account.username, 'a, b', account.password);
  http.on('PROPFIND *', ({ headers }) => {
    const given = new Map(
      [...(headers?.authorization ?? '').matchAll(/([\w*]+)="?([^",]+)/g)].map(([, key, value]) => [
        key,
        value ?? '',
      ]),
    );
    const parts = ['nonce', 'nc', 'cnonce', 'qop'].map(key => given.get(key) ?? '');
    if (given.get('response') === hash(secret, ...parts, hash('PROPFIND', '/a?b'))) return { status: 207 };
    const challenge = `Basic realm="x", Digest realm="a, b", nonce="n", algorithm=${algorithm}, qop="auth,auth-int"`;
    return { status: 401, headers: { 'www-authenticate': challenge } };
  });
  const client = new CalDavHttp(http);
  for (const _ of ['once', 'again']) expect((await client.send(question, account)).status).toBe(207);
  expect(http.requests).toHaveLength(3);
});
