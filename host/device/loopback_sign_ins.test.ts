import { expect, test } from 'vitest';
import { createTestDevice } from '../testing/test_device.ts';

const page = 'https://login.example.com/authorize?scope=a+b';

/** Where the opened page leads back to. */
function wayBack(opened: string | undefined, changes: Readonly<Record<string, string>>): string {
  const { searchParams } = new URL(opened ?? '');
  const way = new URL(searchParams.get('redirect_uri') ?? '');
  way.search = new URLSearchParams({ state: searchParams.get('state') ?? '', ...changes }).toString();
  return way.href;
}

test.each(['127.0.0.1', 'localhost'] as const)('the browser comes back to %s', async name => {
  await using device = await createTestDevice();
  const { browserSignIns, links } = device;
  const answers: (readonly [number, string])[] = [];
  links.visit = async address => {
    const visits: readonly [string, RequestInit?][] = [
      [new URL('/favicon.ico', wayBack(address, {})).href],
      [wayBack(address, { state: 'guessed', code: 'stolen' })],
      [wayBack(address, { code: 'a' }), { method: 'POST' }],
      [wayBack(address, { code: 'right' })],
    ];
    for (const visit of visits) {
      const response = await fetch(...visit);
      answers.push([response.status, await response.text()]);
    }
  };
  const answer = await browserSignIns.signIn(page, name);
  expect(answer).toEqual({
    redirectUri: expect.stringMatching(`^http://${name}:\\d+$`),
    parameters: { code: 'right' },
  });
  await expect.poll(() => answers.map(([status]) => status)).toEqual([404, 404, 404, 200]);
  expect(answers.at(-1)?.[1]).toContain('可以回到Corvel日历了');
  expect(new URL(links.opened[0] ?? '').searchParams.get('scope')).toBe('a b');
  await expect(fetch(wayBack(links.opened[0], { code: 'late' }))).rejects.toThrow();
});

test('two at a time each get their own answer', async () => {
  await using device = await createTestDevice();
  const { browserSignIns, links } = device;
  const both = Promise.all([browserSignIns.signIn(page), browserSignIns.signIn(page)]);
  await expect.poll(() => links.opened.length).toBe(2);
  const [first, second] = links.opened;
  const crossed = await fetch(
    wayBack(first, { state: new URL(second ?? '').searchParams.get('state') ?? '' }),
  );
  expect(crossed.status).toBe(404);
  await fetch(wayBack(second, { code: 'second' }));
  const refused = await fetch(wayBack(first, { error: 'access_denied' }));
  expect(await refused.text()).toContain('登录未完成');
  const found = (await both).map(answer => answer?.parameters);
  expect(found).toEqual(expect.arrayContaining([{ error: 'access_denied' }, { code: 'second' }]));
});

test('nobody waits for ever', async () => {
  await using device = await createTestDevice();
  const { browserSignIns, links, clock } = device;
  const forgotten = browserSignIns.signIn(page);
  await expect.poll(() => links.opened.length).toBe(1);
  clock.advance(10 * 60_000);
  expect(await forgotten).toBeNull();

  const givenUp = browserSignIns.signIn(page);
  browserSignIns.giveUp();
  expect(await givenUp).toBeNull();
  await expect(browserSignIns.signIn('javascript:alert(1)')).rejects.toThrow('No browser');
});
