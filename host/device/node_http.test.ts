import { X509Certificate } from 'node:crypto';
import { createServer, type RequestListener, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { brotliCompressSync, gzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { durationOf } from '../../src/base/time/duration.ts';
import type { HttpRequest } from '../../src/platform/http.ts';
import { NodeHttp } from './node_http.ts';

const http = new NodeHttp();

async function serve(listener: RequestListener): Promise<string> {
  return `http://127.0.0.1:${await listen(createServer(listener))}/`;
}

async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  await new Promise(resolve => server.once('listening', resolve));
  return (server.address() as AddressInfo).port;
}

test('sends a method, headers and a body, and gives redirects as they are', async () => {
  const url = await serve(async (request, response) => {
    const body = await text(request);
    response.writeHead(302, { location: '/elsewhere', 'set-cookie': ['a=1', 'b=2'] });
    response.end(`${request.method} ${request.url} ${request.headers.depth} ${body}`);
  });
  const headers = { Depth: '1' };
  const response = await http.send({ method: 'PROPFIND', url: `${url}日历?x=1`, headers, body: '<试/>' });
  expect(response.status).toBe(302);
  expect(response.headers.get('location')).toEqual(['/elsewhere']);
  expect(response.headers.get('set-cookie')).toEqual(['a=1', 'b=2']);
  expect(await response.text()).toBe('PROPFIND /%E6%97%A5%E5%8E%86?x=1 1 <试/>');
});

test.each([
  ['gzip', gzipSync('日历'), '日历'],
  ['br', brotliCompressSync('日历'), '日历'],
  ['gzip', '', ''],
  ['identity', '日历', '日历'],
])('unpacks a body: %s', async (encoding, sent, read) => {
  const url = await serve((_, response) => response.setHeader('content-encoding', encoding).end(sent));
  expect(await (await http.send({ url })).text()).toBe(read);
});

test('gives each piece of a body as it comes, until the reader leaves', async () => {
  let left: Promise<unknown> | undefined;
  const url = await serve((_, response) => {
    left = new Promise(resolve => response.once('close', resolve));
    response.write('data: 1\n\n');
  });
  for await (const piece of (await http.send({ url })).body) {
    expect(new TextDecoder().decode(piece)).toBe('data: 1\n\n');
    break;
  }
  await left;
});

const soon = durationOf({ milliseconds: 30 });
const silence: RequestListener = () => {};
const half: RequestListener = (_, response) => response.write('half');
const breakOff: RequestListener = (_, response) => response.write('half', () => response.destroy());

test.each<[string, string, RequestListener, Partial<HttpRequest>]>([
  ['an address of another kind', 'address', silence, { url: 'file:///etc/passwd' }],
  ['no address', 'address', silence, { url: 'example.com' }],
  ['nobody there', 'unreachable', silence, { url: 'http://127.0.0.1:1/' }],
  ['no head in time', 'timeout', silence, { headLimit: soon }],
  ['no whole body in time', 'timeout', half, { headLimit: soon, bodyLimit: soon }],
  ['canceled before', 'canceled', silence, { signal: AbortSignal.abort() }],
  ['canceled before the head', 'canceled', silence, { signal: AbortSignal.timeout(30) }],
  ['canceled in the body', 'canceled', half, { signal: AbortSignal.timeout(60) }],
  ['closed before the head', 'closed', (_, response) => response.destroy(), {}],
  ['closed in the body', 'closed', breakOff, {}],
  ['a header that cannot be sent', 'other', silence, { headers: { a: 'b\nc' } }],
])('%s fails as "%s"', async (_, kind, listener, request) => {
  const url = await serve(listener);
  const answer = http.send({ url, ...request }).then(response => response.text());
  await expect(answer).rejects.toMatchObject({ name: 'HttpError', kind });
});

test('a limit that ends the body before anybody reads it is told to the reader', async () => {
  const url = await serve(half);
  const response = await http.send({ url, bodyLimit: soon });
  await new Promise(resolve => setTimeout(resolve, 60));
  await expect(response.text()).rejects.toMatchObject({ kind: 'timeout' });
});

test('an address that a stranger has written leads only outside, also where the user has just been', async () => {
  let asked = 0;
  const url = await serve((_, response) => {
    asked++;
    response.end();
  });
  const { port } = new URL(url);
  const hosts = ['127.0.0.1', 'localhost', 'a.localhost', '0.0.0.0', '2130706433', '0177.0.0.1', '0x7f.1'];
  for (const host of [...hosts, '[::1]', '[::ffff:127.0.0.1]', '[64:ff9b::7f00:1]']) {
    const to = `http://${host}:${port}/`;
    await http.send({ url: to }).then(
      response => response.bytes(),
      () => {},
    );
    const before = asked;
    await expect(http.send({ url: to, isOnlyOutside: true }), host).rejects.toMatchObject({
      name: 'HttpError',
    });
    expect(asked, host).toBe(before);
  }
  expect(asked).toBeGreaterThan(2);
});

test('a server that nobody vouches for is refused, unless the user has named its certificate', async () => {
  const asked: (string | undefined)[] = [];
  const answer: RequestListener = (request, response) => {
    asked.push(request.url);
    response.end();
  };
  const addresses = [0, 1].map(async () => {
    const port = await listen(createSecureServer({ key, cert }, answer));
    return `https://127.0.0.1:${port}`;
  });
  const [address = '', other = ''] = await Promise.all(addresses);
  const trusting = new NodeHttp();
  const isRefused = (url: string) =>
    expect(trusting.send({ url })).rejects.toMatchObject({ name: 'HttpError', kind: 'certificate' });
  await isRefused(`${address}/a`);
  trusting.trust(address, 'AB'.repeat(32));
  await isRefused(`${address}/b`);
  trusting.trust(address, new X509Certificate(cert).fingerprint256.replaceAll(':', ''));
  for (const path of ['c', 'd']) await (await trusting.send({ url: `${address}/${path}` })).text();
  await isRefused(`${other}/e`);
  expect(asked).toEqual(['/c', '/d']);
});

test('a certificate that a server at home has made itself will do where the user has said so', async () => {
  const port = await listen(createSecureServer({ key, cert }, (_, response) => void response.end('home')));
  const url = `https://127.0.0.1:${port}/`;
  const atHome = await http.send({ url, trustPrivateNetworkCertificates: true });
  expect(await atHome.text()).toBe('home');
  await expect(http.send({ url })).rejects.toMatchObject({ kind: 'certificate' });
});

// Made for this test, and good for nothing else.
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgFivx2i1e2GEO4od5
YaNJZsntD1P0uY6DNAxCLQvcyZOhRANCAATakMPKqF82DjS8B3QYqChVOpuUYkky
zZFtAhqtKnnphxKORlXyYHWYg9tZTXC4Doc8frlgy452SCaU9gFhdLKX
-----END PRIVATE KEY-----`;
const cert = `-----BEGIN CERTIFICATE-----
MIIBfjCCASWgAwIBAgIUFwzyKp9PtJ7iZhKg9eotW36rlAUwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIzMDA1MDIxNFoYDzIxMjYxMjA2
MDUwMjE0WjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAATakMPKqF82DjS8B3QYqChVOpuUYkkyzZFtAhqtKnnphxKORlXyYHWY
g9tZTXC4Doc8frlgy452SCaU9gFhdLKXo1MwUTAdBgNVHQ4EFgQUD7ypOPvTt/cL
P+APZ1agBBZ0+wgwHwYDVR0jBBgwFoAUD7ypOPvTt/cLP+APZ1agBBZ0+wgwDwYD
VR0TAQH/BAUwAwEB/zAKBggqhkjOPQQDAgNHADBEAiA66FMphNa/zO83Wr8JwI24
s1alCCsHXQ9JQiSXLQEkCgIgUjomXB0Rk1tpaVXL1+cQpiUSy78SrAu/LNhTLwri
pes=
-----END CERTIFICATE-----`;
