import { newestZone } from '../../device/reminders/newest_zone.ts';

/** The time zone to which this machine is set now. */
export function zoneOfMachine() {
  return newestZone(() => {
    // Node.js looks for the zone anew when this is set, also to what it was.
    if (process.env.TZ === undefined) delete process.env.TZ;
  });
}
