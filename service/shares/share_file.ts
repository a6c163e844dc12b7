import { safeFileName } from '../../src/base/text/file_name.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { utcRules } from '../../src/base/time/zone_rules.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { IcsWriter } from '../../src/exchange/ics/write/ics_writer.ts';
import { hashOf } from '../accounts/sessions.ts';
import type { ServiceClock } from '../service_clock.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import type { SharedItem } from './shared_items.ts';
import type { Share } from './shares.ts';

/** A share as a calendar file. Whoever opens it twice, or another one with the same item, has the item once. */
export function shareFile({ id, shared, ownerId }: Share, clock: ServiceClock): PlainAnswer {
  const zone = findZone(shared.zone) ?? utcRules;
  // The file only has hashes of the ids, which are nobody's business.
  const nameOf = (item: SharedItem, index: number) =>
    item.id ? hashOf(`${ownerId} ${item.id}`).slice(0, 32) : `${id.slice(0, 32)}-${index}`;
  const events = shared.items.map((item, index) => {
    const [start, end] = [item.start, item.end].map(instant => DateTime.inZone(instant, zone).asWall());
    return new CalendarEvent({
      id: `${nameOf(item, index)}@corvel-calendar`,
      title: item.title,
      start,
      end,
      startTimezone: item.isAllDay ? null : shared.zone,
      allDay: item.isAllDay,
      location: item.place,
      description: item.note,
    });
  });
  const text = new IcsWriter(clock).writeCalendarOfEvents(events, { name: shared.title });
  const name = encodeURIComponent(`${[...safeFileName(shared.title)].slice(0, 60).join('') || '日程'}.ics`);
  return new PlainAnswer('text/calendar', text, {
    headers: { 'content-disposition': `inline; filename="calendar.ics"; filename*=UTF-8''${name}` },
  });
}
