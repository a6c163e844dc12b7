import { decodeJsonObject } from '../../src/base/text/json_object.ts';
import { microsPerSecond } from '../../src/base/time/duration.ts';
import type { Http } from '../../src/platform/http.ts';
import type { PushedItem } from '../../src/platform/pushed_reminder.ts';
import type { Secrets } from '../../src/platform/secrets.ts';
import { sessionHeaders } from './session_headers.ts';

interface TellingNeeds {
  readonly secrets: Pick<Secrets, 'read'>;
  readonly http: Http;
  /** The address of the service. */
  readonly service: string;
  /** The time zone of the phone's clock. */
  readonly timezone: string;
}

/** Some notices wait for the answer. */
const patience = 5 * microsPerSecond;

/**
 * Lets the service know that a push has arrived, and in which zone: what has not arrived, as in the air, comes again.
 * Gives "early" when this one does so, too, as the clock here is yet to come to its time; null when the service has not
 * heard of it. Never fails.
 */
export async function tellShown(
  { client_id, trigger_time }: PushedItem,
  { secrets, http, service, timezone }: TellingNeeds,
): Promise<'heard' | 'early' | null> {
  try {
    const headers = await sessionHeaders(secrets);
    if (!headers) return null;
    const body = JSON.stringify({ client_id, trigger_time, timezone });
    const url = `${service}/1.0/reminders/shown`;
    const reply = await http.send({ method: 'POST', url, headers, body, headLimit: patience });
    const answer = decodeJsonObject(await reply.text());
    if (answer?.errcode !== 0) return null;
    return answer.comes_again === true ? 'early' : 'heard';
  } catch {
    return null;
  }
}
