import { createHash, randomUUID } from 'node:crypto';
import { StandIn, type StandInAnswer, type StandInRequest } from './stand_in.ts';

/** A stand-in for a service with a page on which the user lets the app in. */
export abstract class SignInStandIn extends StandIn {
  protected readonly refreshTokens = new Set<string>();
  private readonly accessTokens = new Set<string>();
  /** Codes with what was asked for, until they are used. */
  private readonly codes = new Map<string, URLSearchParams>();

  /** Lets somebody in without the page. */
  giveTokens(): { readonly token: string; readonly refreshToken: string } {
    const [token, refreshToken] = [`access-${randomUUID()}`, `refresh-${randomUUID()}`];
    this.accessTokens.add(token);
    this.refreshTokens.add(refreshToken);
    return { token, refreshToken };
  }

  /** Whoever comes with one of those given so far has to ask for another one. */
  endAccessTokens(): void {
    this.accessTokens.clear();
  }

  /** The user has taken the permission back. */
  endPermission(): void {
    this.refreshTokens.clear();
    this.accessTokens.clear();
  }

  /** Whether the app asks as this service wants it, for all that differs between services. */
  protected abstract mayAsk(asked: URLSearchParams): boolean;

  protected isSignedIn({ headers }: StandInRequest): boolean {
    return this.accessTokens.has(headers.authorization?.replace('Bearer ', '') ?? '');
  }

  /** The page has two links; a test adds `answer` to the address instead. */
  protected showSignIn(url: URL): StandInAnswer {
    const { searchParams: asked } = url;
    const isSound =
      asked.get('response_type') === 'code' &&
      asked.get('code_challenge_method') === 'S256' &&
      this.mayAsk(asked);
    if (!isSound) return { status: 400, body: '<!doctype html><title>Error 400: invalid_request</title>' };
    const answer = asked.get('answer');
    if (answer === null) {
      const address = `${url.pathname}${url.search.replaceAll('"', '')}`;
      const links = ['allow', 'deny'].map(one => `<a href="${address}&answer=${one}">${one}</a>`);
      return { status: 200, body: `<!doctype html><title>Sign in</title>${links.join(' ')}` };
    }
    const back = new URL(asked.get('redirect_uri') ?? '');
    back.searchParams.set('state', asked.get('state') ?? '');
    if (answer === 'allow') {
      const code = randomUUID();
      this.codes.set(code, asked);
      back.searchParams.set('code', code);
    } else back.searchParams.set('error', 'access_denied');
    return { status: 302, headers: { location: back.href } };
  }

  /** Accepts a code once, from the app that has asked for it. */
  protected takeCode(form: URLSearchParams): boolean {
    const code = form.get('code') ?? '';
    const asked = this.codes.get(code);
    this.codes.delete(code);
    const challenge = createHash('sha256')
      .update(form.get('code_verifier') ?? '')
      .digest('base64url');
    return (
      asked?.get('code_challenge') === challenge && asked.get('redirect_uri') === form.get('redirect_uri')
    );
  }
}
