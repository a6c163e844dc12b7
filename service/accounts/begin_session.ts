import type { Sql } from '../storage/sql.ts';
import { Refusal } from '../web/refusal.ts';
import type { AccountParts } from './account_parts.ts';
import type { DeviceFields } from './device_fields.ts';
import { wrongPassword } from './password_proof.ts';
import { describeUser, type User } from './users.ts';

/**
 * Signs a user in and gives what the app is told. `password` is the stored hash that was proved: this fails when
 * another request has changed it meanwhile.
 */
export async function beginSession(
  { sessions, clock }: AccountParts,
  sql: Sql,
  { id, password }: Pick<User, 'id' | 'password'>,
  device: DeviceFields,
) {
  const [user] = await sql.run<User>(
    `UPDATE users SET login_count = login_count + 1, login_time = ?
     WHERE id = ? AND COALESCE(password, '') = ? RETURNING *`,
    clock.instant,
    id,
    password ?? '',
  );
  if (!user) throw new Refusal(wrongPassword);
  const token = await sessions.begin(sql, id, device);
  return { token, ...describeUser(user, device.device_id) };
}
