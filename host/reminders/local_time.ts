import { newestZone } from '../../device/reminders/newest_zone.ts';

/** As this machine is set now. */
export function zoneOfMachine() {
  return newestZone(() => {
    // Node.js looks anew when this is set, also to what it was.
    if (process.env.TZ === undefined) delete process.env.TZ;
  });
}
