import type { Outgoing } from '../messages/outgoing.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import type { Codes } from './codes.ts';
import type { PasswordProof } from './password_proof.ts';
import type { Sessions } from './sessions.ts';
import type { SharedLimit } from './shared_limit.ts';
import type { Users } from './users.ts';

/** What the requests about accounts work with. */
export interface AccountParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly users: Users;
  readonly sessions: Sessions;
  readonly codes: Codes;
  readonly proof: PasswordProof;
  /** Limits what strangers may try from one place: accounts, passwords and codes. */
  readonly strangers: SharedLimit;
  readonly outgoing: Outgoing;
  /** The only addresses that may sign up. Undefined where anybody may. */
  readonly invited: readonly string[] | undefined;
  /** The WeChat user whom a code stands for. Null where WeChat does not answer. */
  readonly weixinUserOf: (code: string) => string | null;
}
