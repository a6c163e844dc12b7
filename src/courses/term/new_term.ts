import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { Timetable } from '../data/timetable.ts';

/** The draft of a new term: the spring term, from July on the autumn term. */
export function newTermDraft(today: DateTime): Timetable {
  return new Timetable({
    uuid: crypto.randomUUID(),
    termStart: today.with({ month: today.month < 7 ? 3 : 9, day: 1 }),
    timezone: deviceTimeZone().name,
  });
}
