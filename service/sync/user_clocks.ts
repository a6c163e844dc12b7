import type { Session } from '../accounts/sessions.ts';
import { day } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { badForm, invalid, LateRefusal, Refusal, sessionOver } from '../web/refusal.ts';
import { type Era, formatEras, presentEra, readEras, type SeenEra } from './eras.ts';
import { kinds } from './kinds.ts';
import { oneOf } from './stored_row.ts';

/**
 * `seen` holds a clock for each kind, by its small number. This far above stands the era in which the device has last
 * asked for the kind.
 */
const eraPlace = 1000;
/** This far above stands the largest cursor that the device itself has sent. */
const sentPlace = 2000;

/**
 * The clock of each kind of data of a user, and how much of it a session has seen. They belong to a transaction that is
 * alone with that user: no cursor passes over a row that is yet to be stored.
 */
export class UserClocks {
  /** The kinds of which something was stored. */
  readonly written = new Set<number>();
  private readonly moved = new Set<number>();

  private constructor(
    private readonly sql: Sql,
    private readonly session: Session,
    readonly now: number,
    private readonly created: number,
    /** The present era, which begins with each start of the service. */
    private readonly present: Era,
    private lastRowId: number,
    private readonly clocks: Map<number, number>,
    private readonly seen: Record<number, number>,
  ) {}

  static async read(sql: Sql, session: Session, now: number): Promise<UserClocks> {
    const [user] = await sql.run<{ created: number; last_row_id: number }>(
      'SELECT created, last_row_id FROM users WHERE id = ?',
      session.userId,
    );
    const [stored] = await sql.run<{ seen: string }>('SELECT seen FROM sessions WHERE id = ?', session.id);
    if (!user || !stored) throw sessionOver();
    const clocks = await sql.run<{ kind: number; clock: number }>(
      'SELECT kind, clock FROM clocks WHERE user_id = ?',
      session.userId,
    );
    const clockOf = new Map(clocks.map(({ kind, clock }) => [kind, clock]));
    const present = await presentEra(sql, session.userId, Math.max(now, user.created), clockOf);
    return new UserClocks(
      sql,
      session,
      now,
      user.created,
      present,
      user.last_row_id,
      clockOf,
      JSON.parse(stored.seen),
    );
  }

  get era(): number {
    return this.present.began;
  }

  of(kind: number): number {
    return this.clocks.get(kind) ?? seconds(this.created);
  }

  /** Whether the device has seen what is not here: the database was replaced by an older copy, or another one. */
  async isOlderThan(kind: number, { era, clock }: SeenEra): Promise<boolean> {
    // Earlier versions of the app know no eras.
    if (era === this.era || era === 0) return clock > this.of(kind);
    const hasSeenNothing = era >= this.created && clock <= seconds(this.created);
    if (hasSeenNothing) return false;
    const eras = await readEras(this.sql, this.session.userId);
    const place = eras.findIndex(({ began }) => began === era);
    return place < 0 || clock > this.endOf(kind, eras[place + 1]);
  }

  /**
   * The clock up to which a device has seen the rows that are here. `seen` begins with the latest era that it knows.
   */
  async sharedWith(kind: number, seen: readonly SeenEra[]): Promise<number> {
    const [latest = { era: 0, clock: 0 }] = seen;
    const isOfEarlierAccount = latest.era > 0 && latest.era < this.created;
    if (isOfEarlierAccount) return 0;
    const eras = await readEras(this.sql, this.session.userId);
    const shared = seen.flatMap(({ era, clock }) => {
      const place = eras.findIndex(({ began }) => began === era);
      return place < 0 ? [] : Math.min(clock, this.endOf(kind, eras[place + 1]));
    });
    const next = eras.find(({ began }) => began > latest.era);
    return shared.length > 0 ? Math.max(...shared) : Math.min(latest.clock, this.endOf(kind, next));
  }

  /** For devices: the present era and those before it, each with how far the clock of the kind came in it. */
  async describeEras(kind: number): Promise<string> {
    const eras = await readEras(this.sql, this.session.userId);
    return formatEras(eras, await this.readReturned(kind), next => this.endOf(kind, next));
  }

  /** Lost eras of which a device has brought back all that it had seen, with how far that was. */
  readReturned(kind: number): Promise<readonly SeenEra[]> {
    const condition = 'user_id = ? AND kind = ?';
    const { userId } = this.session;
    return this.sql.run(`SELECT era, clock FROM returned_eras WHERE ${condition}`, userId, kind);
  }

  /** Notes that a device has brought back all that it had seen of the eras before its latest one. */
  async noteReturned(kind: number, [, ...seen]: readonly SeenEra[]): Promise<void> {
    for (const { era, clock } of seen) {
      await this.sql.run(
        `INSERT INTO returned_eras (user_id, kind, era, clock) VALUES (?, ?, ?, ?)
         ON CONFLICT (user_id, kind, era) DO UPDATE SET clock = excluded.clock
         WHERE returned_eras.clock < excluded.clock`,
        ...[this.session.userId, kind, era, clock],
      );
    }
  }

  /** Keeps what rows say before they are changed, where a device may have seen more of them than this database. */
  async keepFormer(kind: number, ids: readonly number[]): Promise<void> {
    await this.sql.run(
      `INSERT INTO former_rows (user_id, id, era, clock, data, kept)
       SELECT old.user_id, old.id, COALESCE(mark.era, 0), COALESCE(mark.clock, old.update_time),
         CASE old.is_delete WHEN 1 THEN '' ELSE old.data END, ?
       FROM (SELECT * FROM rows WHERE user_id = ? AND ${oneOf('id', ids)}) AS old
       LEFT JOIN returned_rows AS mark
         ON mark.user_id = old.user_id AND mark.id = old.id AND mark.update_time = old.update_time
       WHERE mark.id IS NOT NULL OR old.update_time <= ?
       ON CONFLICT (user_id, id, era, clock) DO NOTHING`,
      this.now,
      this.session.userId,
      ...ids,
      this.present.clocks[kind] ?? 0,
    );
  }

  /** Notes that the session has sent this cursor, so it holds all rows up to it. */
  noteSeen(kind: number, cursor: number): void {
    // The clock of this machine may have been ahead.
    if (cursor > Math.max(seconds(this.now + day), this.of(kind))) throw new Refusal(invalid);
    this.seen[kind] = Math.max(this.seenOf(kind), cursor);
    // With a cursor ahead of the clock, the database was replaced by an older copy. New rows have to be newer than what
    // devices have seen.
    if (cursor > this.of(kind)) this.move(kind, cursor);
  }

  /**
   * Whether the device had sent a larger cursor before, in this session or another one: somebody has put an earlier
   * copy of its data folder in the place of a later one. What waits there may have been sent long ago.
   */
  async hasSentMore(kind: number, cursor: number): Promise<boolean> {
    if (cursor === 0) return false;
    const { device, userId, id } = this.session;
    if (!(sentPlace + kind in this.seen) && device.device_id !== '') {
      const others = await this.sql.run<{ seen: string; device: string }>(
        'SELECT seen, device FROM sessions WHERE user_id = ? AND id <> ?',
        ...[userId, id],
      );
      const own = others.filter(other => JSON.parse(other.device).device_id === device.device_id);
      this.seen[sentPlace + kind] = Math.max(
        0,
        ...own.map(({ seen }) => JSON.parse(seen)[sentPlace + kind] ?? 0),
      );
    }
    const latest = this.seen[sentPlace + kind] ?? 0;
    this.seen[sentPlace + kind] = Math.max(latest, cursor);
    return cursor < latest;
  }

  /**
   * Notes when the device has sent its changes, by its own clock. A request that was given up may still arrive, after a
   * newer one, and must not take back what that has brought.
   */
  noteSent(kind: number, time: number): void {
    // Below 0, beside what was seen of the kinds, whose numbers begin with 1.
    const latest = this.seen[-kind] ?? 0;
    if (time < latest) throw new LateRefusal(latest);
    this.seen[-kind] = time;
  }

  /** Whether there are rows that this session may not have. */
  isBehind(kind: number): boolean {
    return this.clocks.has(kind) && this.of(kind) > this.seenOf(kind);
  }

  /** All that `store` writes. */
  get state(): string {
    return JSON.stringify([this.lastRowId, this.seen, [...this.clocks]]);
  }

  /** Whether the session holds what was stored at that time. */
  hasSeen(kind: number, time: number): boolean {
    return time <= this.seenOf(kind);
  }

  /** Notes that the device has asked for the kind since the service was started. */
  notePull(kind: number): void {
    this.seen[eraPlace + kind] = this.era;
  }

  /** The kinds that the device should ask for. Only it can know what an older copy of the database lacks. */
  get missed(): readonly number[] {
    const { era } = this;
    return kinds.flatMap(({ code }) => {
      const { [eraPlace + code]: asked = era } = this.seen;
      return asked !== era || this.isBehind(code) ? code : [];
    });
  }

  /** Moves the clock on, and gives the time of what is written now. With `isKnown`, the session itself writes it. */
  advance(kind: number, isKnown = true): number {
    const hadAll = isKnown && !this.isBehind(kind);
    const clock = Math.max(seconds(this.now), this.of(kind) + 1);
    this.move(kind, clock);
    if (hadAll) this.seen[kind] = clock;
    this.written.add(kind);
    return clock;
  }

  /** An id that was never given before, not even after the database was replaced by an older copy. */
  nextRowId(): number {
    this.lastRowId = Math.max(this.now, this.lastRowId + 1);
    return this.lastRowId;
  }

  /** Notes an id that a device has from the time before the database was replaced by an older copy. */
  noteRowId(id: number): void {
    if (id > Math.max(this.now + day, this.lastRowId)) throw new Refusal(badForm);
    this.lastRowId = Math.max(this.lastRowId, id);
  }

  async store(sql: Sql): Promise<void> {
    const { userId, id } = this.session;
    await sql.run('UPDATE users SET last_row_id = ? WHERE id = ?', this.lastRowId, userId);
    await sql.run('UPDATE sessions SET seen = ? WHERE id = ?', JSON.stringify(this.seen), id);
    for (const kind of this.moved) {
      await sql.run(
        `INSERT INTO clocks (user_id, kind, clock) VALUES (?, ?, ?)
         ON CONFLICT (user_id, kind) DO UPDATE SET clock = excluded.clock`,
        userId,
        kind,
        this.of(kind),
      );
    }
  }

  /** How far the clock of a kind came in the era before `next`. Without `next`, that is the present one. */
  private endOf(kind: number, next: Era | undefined): number {
    return next ? (next.clocks[kind] ?? seconds(this.created)) : this.of(kind);
  }

  private move(kind: number, clock: number): void {
    this.clocks.set(kind, clock);
    this.moved.add(kind);
  }

  private seenOf(kind: number): number {
    return this.seen[kind] ?? 0;
  }
}

function seconds(milliseconds: number): number {
  return Math.floor(milliseconds / 1000);
}
