import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { type OAuthService, refreshTokens, signInWithBrowser } from './oauth.ts';

const service: OAuthService = {
  clientId: 'corvel',
  authorizeAddress: 'https://login.example.com/authorize',
  tokenAddress: 'https://login.example.com/token',
  scope: 'calendars offline',
  extra: { login_hint: 'lin@example.com' },
  loopbackName: 'localhost',
};

let device: TestDevice;
/** What the service was sent when it was asked for tokens. */
let asked: URLSearchParams[];

beforeEach(async () => {
  device = await createTestDevice();
  asked = [];
});
afterEach(() => device.dispose());

/** Lets the user press a button on the sign-in page, from which the service sends the browser back. */
function answerPage(parameters: Readonly<Record<string, string>>): URLSearchParams[] {
  const pages: URLSearchParams[] = [];
  device.links.visit = address => {
    const { searchParams } = new URL(address);
    pages.push(searchParams);
    const way = new URLSearchParams({ ...parameters, state: searchParams.get('state') ?? '' });
    return fetch(`${searchParams.get('redirect_uri')}/?${way}`);
  };
  return pages;
}

function answerTokens(status: number, answer: object): void {
  device.http.on(`POST ${service.tokenAddress}`, ({ body }) => {
    asked.push(new URLSearchParams(String(body)));
    return { status, body: JSON.stringify(answer) };
  });
}

test('a code becomes tokens for whoever has asked for it', async () => {
  const pages = answerPage({ code: 'one-time' });
  answerTokens(200, { access_token: 'access', refresh_token: 'refresh', id_token: 'who' });
  expect(await signInWithBrowser(device, service)).toEqual({
    accessToken: 'access',
    refreshToken: 'refresh',
    idToken: 'who',
  });
  const [page, form] = [Object.fromEntries(pages[0] ?? []), Object.fromEntries(asked[0] ?? [])];
  expect(page).toMatchObject({
    client_id: 'corvel',
    scope: 'calendars offline',
    login_hint: 'lin@example.com',
  });
  expect(form).toMatchObject({ code: 'one-time', redirect_uri: page.redirect_uri });
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(form.code_verifier));
  expect(page.code_challenge).toBe(Buffer.from(hash).toString('base64url'));
});

test.each([
  ['turns away', { error: 'access_denied' }, null],
  ['meets a fault', { error: 'server_error' }, 'server_error'],
  ['comes with a code that has expired', { code: 'old' }, 'no lasting permission'],
] as const)('a user who %s gets no tokens', async (_, parameters, failure) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  answerPage(parameters);
  answerTokens(400, { error: 'invalid_grant' });
  const signedIn = signInWithBrowser(device, service);
  if (failure) await expect(signedIn).rejects.toThrow(failure);
  else expect(await signedIn).toBeNull();
  const secrets = asked.map(form => form.get('code_verifier'));
  expect(secrets.filter(secret => JSON.stringify(log.mock.calls).includes(String(secret)))).toEqual([]);
});

test.each([
  ['new ones', 200, { access_token: 'b', refresh_token: 's' }, { accessToken: 'b', refreshToken: 's' }],
  ['only a new access token', 200, { access_token: 'b' }, { accessToken: 'b', refreshToken: 'r' }],
  ['a refusal', 400, { error: 'invalid_grant' }, null],
  ['nothing for now', 503, {}, '503'],
  ['nothing for now', 429, {}, '429'],
] as const)('who refreshes tokens gets %s, and asks once', async (_, status, answer, outcome) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  answerTokens(status, answer);
  const refreshed = [refreshTokens(device, service, 'r'), refreshTokens(device, service, 'r')];
  for (const tokens of refreshed) {
    if (typeof outcome === 'string') await expect(tokens).rejects.toThrow(outcome);
    else expect(await tokens).toEqual(outcome);
  }
  expect(asked.map(form => form.get('refresh_token'))).toEqual(['r']);
  expect(JSON.stringify(log.mock.calls)).not.toContain('"refresh_token":"r"');
});
