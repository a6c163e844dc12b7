import { bidFarewell, type SessionsEnd } from '../push/farewells.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { sessionOver } from '../web/refusal.ts';
import type { Session } from './sessions.ts';
import { readUserSettings } from './user_settings.ts';

export interface User {
  readonly id: number;
  readonly email: string | null;
  readonly phone: string | null;
  readonly weixin: string | null;
  readonly password: string | null;
  readonly nick_name: string;
  readonly settings: string;
  readonly created: number;
  readonly login_time: number;
  readonly login_count: number;
}

export const signInWays = ['email', 'phone', 'weixin'] as const;
export type SignInWay = (typeof signInWays)[number];

type NewUser = Partial<Pick<User, SignInWay | 'password' | 'nick_name'>>;

export class Users {
  private constructor(
    private readonly database: Database,
    private readonly clock: ServiceClock,
    private lastId: number,
  ) {}

  static async load(database: Database, clock: ServiceClock): Promise<Users> {
    const [row] = await database.run<{ last: number | null }>('SELECT MAX(id) AS last FROM users');
    return new Users(database, clock, row?.last ?? 0);
  }

  async find(way: SignInWay, address: string): Promise<User | null> {
    const [user] = await this.database.run<User>(`SELECT * FROM users WHERE ${way} = ?`, address);
    return user ?? null;
  }

  async ofSession({ userId }: Session): Promise<User> {
    const [user] = await this.database.run<User>('SELECT * FROM users WHERE id = ?', userId);
    // The account was deleted this very moment.
    if (!user) throw sessionOver();
    return user;
  }

  /** Adds a user and gives the id. Fails with a `TakenError` when somebody has that address. */
  async add(sql: Sql, user: NewUser): Promise<number> {
    const now = this.clock.instant;
    // No id is given twice, not even after the database was replaced by an older copy.
    this.lastId = Math.max(Math.floor(now / 1000), this.lastId + 1);
    const id = this.lastId;
    const added = await sql.run(
      `INSERT INTO users (id, email, phone, weixin, password, nick_name, settings, created, login_time, login_count)
       VALUES (?, ?, ?, ?, ?, ?, '{}', ?, ?, 0) ON CONFLICT (id) DO NOTHING RETURNING id`,
      id,
      user.email ?? null,
      user.phone ?? null,
      user.weixin ?? null,
      user.password ?? null,
      user.nick_name ?? '',
      now,
      now,
    );
    // Another process has given this id in this very second.
    return added.length > 0 ? id : this.add(sql, user);
  }
}

/**
 * Deletes an account: from now on nobody can use it or see anything of it. `clearDeleted` removes the rest, which may
 * be large.
 */
export async function deleteUser(sql: Sql, id: number, by: SessionsEnd): Promise<void> {
  await bidFarewell(sql, id, 'deletion', by);
  for (const table of ['sessions', 'shares', 'reminders']) {
    await sql.run(`DELETE FROM ${table} WHERE user_id = ?`, id);
  }
  await sql.run(
    `UPDATE users SET email = NULL, phone = NULL, weixin = NULL, password = NULL, nick_name = '', settings = '{}'
     WHERE id = ?`,
    id,
  );
  await sql.run('INSERT INTO deleted_users (id) VALUES (?) ON CONFLICT (id) DO NOTHING', id);
}

/** What the app is told of a user, with each sign-in and when it asks. */
export function describeUser(user: User, deviceId: string) {
  return {
    user_info: {
      id: user.id,
      nick_name: user.nick_name,
      headimgurl: '',
      phone: user.phone ?? '',
      phone_verified: user.phone ? 1 : 0,
      email: user.email ?? '',
      email_verified: user.email ? 1 : 0,
      create_time: Math.floor(user.created / 1000),
      login_time: Math.floor(user.login_time / 1000),
      device_id: deviceId,
      login_count: user.login_count,
      has_password: user.password !== null,
      union_id: user.weixin ?? '',
    },
    notification_targets: notificationTargets(user),
    settings: readUserSettings(user.settings),
  };
}

export function notificationTargets(user: User) {
  return {
    email_bound: user.email !== null,
    weixin_bound: user.weixin !== null,
    weixin_mp_subscribed: false,
  };
}
