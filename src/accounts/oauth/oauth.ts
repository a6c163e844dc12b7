import { encodeBase64 } from '../../base/text/base64.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { LoopbackName } from '../../platform/browser_sign_ins.ts';
import type { Device } from '../../platform/device.ts';
import { SharedRuns } from '../sync/shared_runs.ts';

export interface OAuthService {
  readonly clientId: string;
  /** Some vendors give a secret to programs on a desktop too; it is none there. */
  readonly clientSecret?: string | undefined;
  readonly authorizeAddress: string;
  readonly tokenAddress: string;
  readonly scope: string;
  /** What else its sign-in page is told, such as `access_type` or a `login_hint`. */
  readonly extra?: Readonly<Record<string, string>>;
  /** Where the browser comes back to; 127.0.0.1 unless the service takes any port only for another name. */
  readonly loopbackName?: LoopbackName;
}

export interface OAuthTokens {
  readonly accessToken: string;
  readonly refreshToken: string;
  readonly idToken?: string;
}

/** Thrown when the service cannot say at the moment whether it lets the user in. */
export class SignInOutageError extends Error {
  override readonly name = 'SignInOutageError';
}

/** Thrown when somebody else has signed in for an account that is linked already. Its message is for the user. */
export class WrongAccountError extends Error {
  override readonly name = 'WrongAccountError';
}

type Form = Readonly<Record<string, string>>;

const patience = { headLimit: durationOf({ seconds: 30 }), bodyLimit: durationOf({ seconds: 30 }) };

/** Lets the user sign in at a service, with PKCE. Null when the user has turned away. */
export async function signInWithBrowser(device: Device, service: OAuthService): Promise<OAuthTokens | null> {
  const verifier = encodeBase64Url(crypto.getRandomValues(new Uint8Array(32)));
  const challenge = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier));
  const page = new URL(service.authorizeAddress);
  const parameters = {
    ...service.extra,
    client_id: service.clientId,
    response_type: 'code',
    scope: service.scope,
    code_challenge: encodeBase64Url(new Uint8Array(challenge)),
    code_challenge_method: 'S256',
  };
  for (const [name, value] of Object.entries(parameters)) page.searchParams.set(name, value);

  const answer = await device.browserSignIns.signIn(page.href, service.loopbackName);
  if (!answer || answer.parameters.error === 'access_denied') return null;
  const { code, error } = answer.parameters;
  if (!code) throw new Error(`The service let nobody in: ${error}`);
  const tokens = await requestTokens(device, service, {
    grant_type: 'authorization_code',
    code,
    redirect_uri: answer.redirectUri,
    code_verifier: verifier,
  });
  if (!tokens?.refreshToken) throw new Error('The service gave no lasting permission');
  return tokens;
}

const refreshes = new SharedRuns<OAuthTokens | null>();

/**
 * Renews the tokens of an account. Null: the service refuses, and the user has to sign in again. Fails when it could
 * not be asked. Runs once at a time for each refresh token.
 */
export function refreshTokens(
  device: Device,
  service: OAuthService,
  refreshToken: string,
): Promise<OAuthTokens | null> {
  return refreshes.run(refreshToken, false, async () => {
    const form = { grant_type: 'refresh_token', refresh_token: refreshToken };
    const tokens = await requestTokens(device, service, form);
    // Not every service gives a new refresh token each time.
    return tokens && { ...tokens, refreshToken: tokens.refreshToken || refreshToken };
  });
}

/** Asks for tokens. Null when the service refuses. */
async function requestTokens(
  { http }: Device,
  { tokenAddress, clientId, clientSecret, scope }: OAuthService,
  asked: Form,
): Promise<OAuthTokens | null> {
  const form = { ...asked, client_id: clientId, scope, ...(clientSecret && { client_secret: clientSecret }) };
  const response = await http.send({
    ...patience,
    method: 'POST',
    url: tokenAddress,
    headers: { 'content-type': 'application/x-www-form-urlencoded', accept: 'application/json' },
    body: new URLSearchParams(form).toString(),
  });
  const answer = decodeJsonObject(await response.text()) ?? {};
  const text = (name: string) => (typeof answer[name] === 'string' ? answer[name] : '');
  const [accessToken, refreshToken, idToken] = ['access_token', 'refresh_token', 'id_token'].map(text);
  if (response.status < 300 && accessToken) {
    return { accessToken, refreshToken: refreshToken ?? '', ...(idToken && { idToken }) };
  }
  console.error('[OAuth]', response.status, text('error'), redactOAuthFields(form));
  // Anything else may come from whoever stands between, and pass.
  if (response.status === 400 || response.status === 401) return null;
  throw new SignInOutageError(`The service answered ${response.status}`);
}

/** Hides the secrets of a request, for the log. */
export function redactOAuthFields(form: Form): Form {
  const secret = /^(code|code_verifier|client_secret|\w+_token)$/;
  return Object.fromEntries(
    Object.entries(form).map(([name, value]) => [
      name,
      secret.test(name) ? (value ? '***' : '<empty>') : value,
    ]),
  );
}

/** Base64 as it can stand in addresses. */
function encodeBase64Url(bytes: Uint8Array): string {
  return encodeBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}
