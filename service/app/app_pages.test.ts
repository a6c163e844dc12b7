/*
 * Checks what phones are given over HTTP, with a small made-up build written to a temporary folder
 * and a service started on it. The version is read out of the page first, because the later checks
 * on caching, the service worker and the next build compare with it. A second build then replaces
 * the first, to see that the version changes.
 */
import { createHash } from 'node:crypto';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { TestService } from '../../tests/servers/test_service.ts';

/**
 * The odd entries stand for cases: `$&` would be filled in by a plain string replacement, `月` has
 * to be encoded in addresses, `.screen-` marks the gallery, and `host/` lies outside the two
 * folders that are served.
 */
const build = {
  'front/index.html': '<html><script src="/first_moment.js"></script>',
  'front/first_moment.js': 'begin("$&")',
  'front/assets/月.js': 'export {}',
  'front/assets/spring.webp': 'picture',
  'front/assets/月.screen-1.js': 'export {}',
  'front/icon.png': 'icon',
  'phone/assets/sqlite.wasm': 'program',
  'phone/service_worker.js': 'keep()',
  'host/main.js': 'nobody’s business',
};

async function writeBuild(files: Readonly<Record<string, string>>): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'build-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), text);
  }
  return folder;
}

test('phones get the built app and nothing beside it, and only its pages run scripts', async () => {
  await using service = await TestService.start({ app: await writeBuild(build) });
  const get = async (path: string) => {
    const response = await fetch(service.address + path);
    const { headers, status } = response;
    const policy = headers.get('content-security-policy');
    const runsScripts = policy?.includes("script-src 'self'");
    const isForGood = headers.get('cache-control')?.includes('immutable');
    const type = headers.get('content-type');
    return { status, type, policy, runsScripts, isForGood, text: await response.text() };
  };
  const page = await get('/?link=1');
  const [, version = '', script = ''] =
    /^<html data-device="browser" data-version="(\w+)" data-sqlite="\/phone\/assets\/sqlite.wasm"><script>(.*)<\/script>/.exec(
      page.text,
    ) ?? [];
  expect(page).toMatchObject({ type: 'text/html; charset=utf-8', runsScripts: true });
  // The browser runs only this one of the scripts in the page itself.
  expect(script).toBe(build['front/first_moment.js']);
  expect(page.policy).toContain(`'sha256-${createHash('sha256').update(script).digest('base64')}'`);
  expect(await get('/phone/assets/sqlite.wasm')).toMatchObject({ type: 'application/wasm', text: 'program' });
  expect(await get('/assets/月.js')).toMatchObject({ status: 200, isForGood: true });
  expect(await get('/icon.png')).toMatchObject({ isForGood: false });
  // The path of the icon holds no hash, so it may be kept for good only when the query names the
  // version.
  expect(await get(`/icon.png?${version}`)).toMatchObject({ isForGood: true });
  const worker = await get('/service_worker.js');
  expect(worker.text).toMatch(`{"name":"${version}","files":{"/assets/`);
  // Nobody has chosen the picture yet.
  expect(worker.text).toMatch('"chosen":["/assets/spring.webp"]');
  // The gallery is there, but no phone keeps it.
  expect(await get('/assets/月.screen-1.js')).toMatchObject({ status: 200 });
  expect(worker.text).not.toMatch('.screen-');
  // The encoded slash keeps `fetch` from resolving the `..` by itself, so the service really gets
  // that path.
  const others = {
    '/host/main.js': 404,
    '/..%2fhost/main.js': 404,
    '/share?token=x': 404,
    '/1.0/user/info': 401,
  };
  for (const [path, status] of Object.entries(others)) {
    // `runsScripts` would be undefined without a policy, so `false` asks that even a refusal sends
    // one.
    expect({ path, ...(await get(path)) }).toMatchObject({ path, status, runsScripts: false });
  }

  // One file with other content is enough, since the version is a hash over the paths and content
  // hashes of the files.
  const next = { ...build, 'front/assets/月.js': 'export default 1' };
  await service.restart({ app: await writeBuild(next) });
  expect((await get('/service_worker.js')).text).not.toMatch(`${version}`);
});
