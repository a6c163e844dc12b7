import type { Services } from '../../app_state/services.ts';
import type { OutsideAccounts } from '../sync/outside_client.ts';
import { OutlookClient } from './outlook_client.ts';
import { OutlookSender } from './outlook_sender.ts';

export function openOutlook(services: Services): OutsideAccounts {
  return { client: new OutlookClient(services), sender: new OutlookSender(services) };
}
