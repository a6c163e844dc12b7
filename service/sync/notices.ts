import { tooMany } from '../accounts/limit.ts';
import type { Session } from '../accounts/sessions.ts';
import type { Others } from '../storage/sql.ts';
import { type Line, OpenAnswer } from '../web/open_answer.ts';
import { Refusal } from '../web/refusal.ts';

const mostStreams = 10;
const pauseMs = 500;
const pingMs = 25_000;
const retrySeconds = 60;

interface Stream {
  readonly session: Session;
  readonly tell: (kind: number) => void;
  /** Tells of what the session has missed. */
  readonly catchUp: () => Promise<void>;
}

type Writer = Pick<Session, 'id' | 'userId'>;

/** Tells the other devices of a user that there is something new. They fetch it by themselves. */
export class Notices {
  private readonly streams = new Map<number, Set<Stream>>();

  /** Other processes have other devices of the same users. */
  constructor(private readonly others: Others) {
    others.listen(
      text => {
        const [userId, id = '', ...kinds] = text.split(' ');
        this.tellOwn({ userId: Number(userId), id }, kinds.map(Number));
      },
      () => void this.catchUp(),
    );
  }

  /**
   * Opens the stream of a session. It goes on while the session `isOpen`, and begins with the kinds that it has
   * `missed`.
   */
  open(
    session: Session,
    isOpen: () => Promise<boolean>,
    missed: () => Promise<readonly number[]>,
  ): OpenAnswer {
    if (this.ofUser(session).size >= mostStreams) throw new Refusal(tooMany, 429, retrySeconds);
    return new OpenAnswer(line => {
      const tell = tellerOf(line);
      const catchUp = async () => (await missed()).forEach(tell);
      const stream = { session, tell, catchUp };
      this.streams.set(session.userId, this.ofUser(session).add(stream));
      const pings = setInterval(async () => {
        line.send(': ping\n\n');
        if (!(await isOpen().catch(() => true))) line.end();
      }, pingMs);
      line.onEnd(() => {
        clearInterval(pings);
        this.ofUser(session).delete(stream);
        if (this.ofUser(session).size === 0) this.streams.delete(session.userId);
      });
      send(line, { action: 'connected' });
      // Asked only now: of what changes meanwhile, the stream itself hears.
      catchUp().catch(() => line.end());
    });
  }

  /** Tells all devices of the user but the one that has made the change. */
  tellOthers(writer: Writer, kinds: ReadonlySet<number>): void {
    if (kinds.size === 0) return;
    this.tellOwn(writer, [...kinds]);
    this.others.tell([writer.userId, writer.id, ...kinds].join(' '));
  }

  private tellOwn(writer: Writer, kinds: readonly number[]): void {
    const others = [...this.ofUser(writer)].filter(({ session }) => session.id !== writer.id);
    for (const { tell } of others) kinds.forEach(tell);
  }

  /** Tells all streams what they have missed, one after the other: there may be thousands. */
  private async catchUp(): Promise<void> {
    for (const stream of [...this.streams.values()].flatMap(streams => [...streams])) {
      await stream.catchUp().catch(() => {});
    }
  }

  private ofUser({ userId }: Pick<Session, 'userId'>): Set<Stream> {
    return this.streams.get(userId) ?? new Set();
  }
}

/**
 * Gives what tells a device of changes. Of many changes of one kind in a row, the first and the last are told, and some
 * between.
 */
function tellerOf(line: Line): (kind: number) => void {
  /** Kinds that were told just now, and whether there is more to tell. */
  const resting = new Map<number, boolean>();
  return function tell(kind) {
    if (resting.has(kind)) {
      resting.set(kind, true);
      return;
    }
    send(line, { action: 'sync_notify', data_type: kind });
    resting.set(kind, false);
    setTimeout(() => {
      const hasMore = resting.get(kind);
      resting.delete(kind);
      if (hasMore) tell(kind);
    }, pauseMs).unref();
  };
}

function send(line: Line, notice: object): void {
  line.send(`data: ${JSON.stringify(notice)}\n\n`);
}
