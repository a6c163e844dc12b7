import { decodeJsonObject } from '../../src/base/text/json_object.ts';
import { readText } from '../../src/base/text/stored_values.ts';
import type { Http } from '../../src/platform/http.ts';
import type { Secrets } from '../../src/platform/secrets.ts';
import { sessionHeaders } from './session_headers.ts';

interface RenewalNeeds {
  readonly secrets: Pick<Secrets, 'read'>;
  readonly http: Http;
  /** The address of the service. */
  readonly service: string;
  /** Subscribes to pushes with the key of the service. */
  readonly subscribe: (key: string) => Promise<unknown>;
}

/**
 * Tells the service where it reaches this phone from now on. The app may stay closed for weeks; without a network, its next
 * start does it.
 */
export async function renewSubscription({ secrets, http, service, subscribe }: RenewalNeeds): Promise<void> {
  const headers = await sessionHeaders(secrets);
  if (!headers) return;
  const asked = await http.send({ url: `${service}/1.0/reminders/push_key`, headers });
  const key = readText(decodeJsonObject(await asked.text())?.key);
  if (!key) return;
  // The sound stays as the service knows it.
  const body = JSON.stringify({ registration_id: JSON.stringify(await subscribe(key)) });
  await http.send({ method: 'POST', url: `${service}/1.0/reminders/sound`, headers, body });
}
