import type { Services } from '../../app_state/services.ts';
import type { OutsideAccounts } from '../sync/outside_client.ts';
import { GoogleClient } from './google_client.ts';
import { GoogleSender } from './google_sender.ts';

export function openGoogle(services: Services): OutsideAccounts {
  const client = new GoogleClient(services);
  return { client, sender: new GoogleSender(services, client.requests) };
}
