import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CalDavHttp } from '../caldav/caldav_http.ts';
import { CalDavSide } from './caldav_side.ts';
import { EventTransfer } from './event_transfer.ts';

/** With all kinds of accounts between which events can move. */
export function openTransfer(services: Services): EventTransfer {
  const { http, clock } = services.get(deviceKey);
  const transfer = new EventTransfer(services);
  const calDavHttp = new CalDavHttp(http);
  transfer.addProvider('caldav', async needs => new CalDavSide(calDavHttp, clock, needs));
  return transfer;
}
