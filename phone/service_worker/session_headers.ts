import { decodeJsonObject } from '../../src/base/text/json_object.ts';
import { readText } from '../../src/base/text/stored_values.ts';
import { sessionTokenKey } from '../../src/platform/pushed_reminder.ts';
import type { Secrets } from '../../src/platform/secrets.ts';

/** The headers of requests in the name of whoever is signed in on this phone; null where nobody is. */
export async function sessionHeaders(secrets: Pick<Secrets, 'read'>) {
  const token = readText(decodeJsonObject(await secrets.read(sessionTokenKey))?.text);
  return token ? { 'content-type': 'application/json', authorization: `Bearer ${token}` } : null;
}
