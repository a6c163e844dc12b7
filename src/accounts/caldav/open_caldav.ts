import type { Services } from '../../app_state/services.ts';
import type { OutsideAccounts } from '../sync/outside_client.ts';
import { CalDavClient } from './caldav_client.ts';
import { CalDavSender } from './write/caldav_sender.ts';

export function openCalDav(services: Services): OutsideAccounts {
  return { client: new CalDavClient(services), sender: new CalDavSender(services) };
}
