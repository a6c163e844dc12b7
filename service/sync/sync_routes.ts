import { Limit, tooMany } from '../accounts/limit.ts';
import type { Session, Sessions } from '../accounts/sessions.ts';
import { FewAtOnce } from '../few_at_once.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { type Call, type Routes, signedIn } from '../web/call.ts';
import { pullFirst, Refusal } from '../web/refusal.ts';
import { inPieces } from './long_list.ts';
import { compare, takeBack } from './lost_rows.ts';
import { Notices } from './notices.ts';
import { pull } from './pull.ts';
import { push } from './push.ts';
import { Uploads } from './uploads.ts';
import { UserClocks } from './user_clocks.ts';

interface SyncParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly sessions: Sessions;
  /** How many requests a session may send in ten seconds. */
  readonly limit?: number | undefined;
}

const limitSeconds = 10;

/** What keeps the devices of a user in step. */
export function syncRoutes({ clock, database, sessions, limit = 400 }: SyncParts): Routes {
  const notices = new Notices(database.others);
  const uploads = new Uploads(clock);
  /** Comparing reads all rows, so a user has one at a time. */
  const comparing = new FewAtOnce(1);
  const ofSession = new Limit(clock, limit, limitSeconds * 1000);

  /** The requests of a user come one after the other, each with all that the one before has left. */
  const inTurn = <T>(session: Session, work: (sql: Sql, clocks: UserClocks) => T | Promise<T>): Promise<T> =>
    database.transaction(async sql => {
      const clocks = await UserClocks.read(sql, session, clock.instant);
      const before = clocks.state;
      const result = await work(sql, clocks);
      // Most requests only ask for news, and there are none.
      if (clocks.state !== before) await clocks.store(sql);
      return result;
    }, session.userId);

  /** Answers also when nothing can be noted: on a full disk, devices go on reading. The next request notes the same. */
  const reading = async (call: Call, work: typeof pull) => {
    let answer: object | null = null;
    const noted = inTurn(call.session, async (sql, clocks) => {
      answer = await work(sql, call, clocks);
    });
    await noted.catch(error => {
      if (!answer) throw error;
    });
    return answer ?? {};
  };

  const sync = (work: (call: Call) => Promise<object>) =>
    signedIn(async call => {
      const { query, session } = call;
      ofSession.count(session.id, tooMany, 429, limitSeconds);
      // Earlier versions of the app do not say how much they have yet to send.
      if (query.has('unsent')) uploads.note(session, query.integer('unsent'));
      const answer = await work(call);
      const unsent = uploads.ofOthers(session);
      return inPieces(unsent > 0 ? { ...answer, others_unsent: unsent } : answer, database);
    });

  const writing = (work: typeof push) =>
    sync(async call => {
      const { session } = call;
      const { answer, written } = await inTurn(session, async (sql, clocks) => ({
        answer: await work(sql, call, clocks),
        written: clocks.written,
      }));
      if (!answer) throw new Refusal(pullFirst);
      notices.tellOthers(session, written);
      return answer;
    });

  return {
    'POST /sync/push': writing(push),
    'POST /sync/compare': sync(call =>
      comparing.run(call.session.userId, () => compare(database, call, work => inTurn(call.session, work))),
    ),
    'POST /sync/return': writing(takeBack),
    'GET /sync/batch_pull': sync(call => reading(call, pull)),
    'GET /user/sse/connect': signedIn(({ session }) =>
      notices.open(
        session,
        () => sessions.isOpen(session),
        () => inTurn(session, (_, clocks) => clocks.missed),
      ),
    ),
  };
}
