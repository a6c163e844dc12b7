import type { PushSubscription } from 'web-push';
import { checkIsOutside } from '../../host/device/outside.ts';
import { isJsonObject } from '../../src/base/text/json_object.ts';
import type { Session } from '../accounts/sessions.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { type Routes, signedIn } from '../web/call.ts';
import type { Fields } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import type { PushSender } from './push_sender.ts';

interface SubscriptionParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly sender: Pick<PushSender, 'publicKey'>;
  /** Called when there is somebody to push to. */
  readonly begin: () => void;
}

const longestSubscription = 2000;

/**
 * Requests by which phones let the service know where it can reach them. Such an address is secret: it stands in no
 * log.
 */
export function subscriptionRoutes({ clock, database, sender, begin }: SubscriptionParts): Routes {
  return {
    'GET /reminders/push_key': signedIn(async () => ({ key: await sender.publicKey() })),
    'POST /reminders/sound': signedIn(async ({ fields, session }) => {
      const subscription = readSubscription(fields);
      // A browser that has replaced its subscription by itself does not say whether it is silent.
      const isSilent = fields.has('sound') ? Number(fields.text('sound') === '') : null;
      await database.transaction(async sql => {
        await sql.run('DELETE FROM farewells WHERE endpoint = ?', subscription.endpoint);
        // The same phone may have had another session, before it was signed in anew.
        await sql.run(
          'DELETE FROM subscriptions WHERE endpoint = ? AND session_id <> ?',
          subscription.endpoint,
          session.id,
        );
        await sql.run(
          `INSERT INTO subscriptions (session_id, endpoint, subscription, is_silent, since) VALUES (?, ?, ?, COALESCE(?, 0), ?)
           ON CONFLICT (session_id) DO UPDATE SET endpoint = excluded.endpoint,
           subscription = excluded.subscription, is_silent = COALESCE(?, subscriptions.is_silent)`,
          session.id,
          subscription.endpoint,
          JSON.stringify(subscription),
          isSilent,
          clock.instant,
          isSilent,
        );
      });
      begin();
      return {};
    }),
  };
}

export async function endSubscription(sql: Sql, { id }: Session): Promise<void> {
  await sql.run('DELETE FROM subscriptions WHERE session_id = ?', id);
}

/**
 * Reads where a phone can be reached. The service will call that address, so it leads to the internet and nowhere else.
 */
function readSubscription(fields: Fields): PushSubscription {
  try {
    const { endpoint, keys }: Record<string, unknown> = JSON.parse(
      fields.text('registration_id', longestSubscription),
    );
    const url = new URL(String(endpoint));
    if (url.protocol !== 'https:' || url.username !== '' || !isJsonObject(keys)) throw new Refusal(invalid);
    checkIsOutside(url.hostname);
    return { endpoint: url.href, keys: { p256dh: readKey(keys.p256dh, 65), auth: readKey(keys.auth, 16) } };
  } catch {
    throw new Refusal(invalid);
  }
}

function readKey(value: unknown, length: number): string {
  const key = String(value);
  if (Buffer.from(key, 'base64url').length !== length) throw new Refusal(invalid);
  return key;
}
