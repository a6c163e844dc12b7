import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { hour, type ServiceClock } from '../../service_clock.ts';
import { ExplainedRefusal } from '../../web/refusal.ts';

export type TokenPurpose = 'ocr' | 'speech';

const lifetime = hour;
/** Apps that hear this code fetch another token. */
const tokenIsOver = () => new ExplainedRefusal('请求已过期，请重试。', 110);

/**
 * Tokens that requests with pictures or speech bring in place of a session. The service signs them, and so need not
 * keep them.
 */
export class AccessTokens {
  private readonly key = randomBytes(32);

  constructor(private readonly clock: ServiceClock) {}

  issue(purpose: TokenPurpose, holder: string) {
    const content = `${this.clock.instant + lifetime}.${holder}`;
    return { access_token: `${content}.${this.sign(purpose, content)}`, expires_in: lifetime / 1000 };
  }

  /** Tells who has asked for the token. */
  holderOf(purpose: TokenPurpose, token: string): string {
    const [, content = '', end, holder = '', signature = ''] =
      /^((\d+)\.([\w-]*))\.([\w-]+)$/.exec(token) ?? [];
    const expected = Buffer.from(this.sign(purpose, content));
    const given = Buffer.from(signature);
    const isOurs = given.length === expected.length && timingSafeEqual(given, expected);
    if (!isOurs || Number(end) <= this.clock.instant) throw tokenIsOver();
    return holder;
  }

  private sign(purpose: TokenPurpose, content: string): string {
    return createHmac('sha256', this.key).update(`${purpose}.${content}`).digest('base64url');
  }
}
