/*
 * Connects the mover of events with the services that hold calendars. CalDAV is there whatever the
 * setup, Google and Outlook only where the servers have a client id. The mover gets functions, not
 * finished sides: a side is made when it calls one with its needs, while the HTTP and request
 * objects made here are shared by the sides of their kind.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { CalDavHttp } from '../caldav/caldav_http.ts';
import { GoogleRequests } from '../google/google_requests.ts';
import { CalDavSide } from './caldav_side.ts';
import { EventTransfer } from './event_transfer.ts';
import { GoogleSide } from './google_side.ts';
import { OutlookSide } from './outlook_side.ts';

/** Makes the mover of events, with all kinds of accounts between which events can move. */
export function openTransfer(services: Services): EventTransfer {
  const { http, clock, servers } = services.get(deviceKey);
  const transfer = new EventTransfer(services);
  const calDavHttp = new CalDavHttp(http, services.get(appSettingsKey));
  transfer.addProvider('caldav', async needs => new CalDavSide(calDavHttp, clock, needs));
  if (servers.googleClientId) {
    const requests = new GoogleRequests(services);
    transfer.addProvider('google', async needs => new GoogleSide(requests, needs));
  }
  if (servers.outlookClientId) {
    transfer.addProvider('outlook', async needs => new OutlookSide(services, needs));
  }
  return transfer;
}
