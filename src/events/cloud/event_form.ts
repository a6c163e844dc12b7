/*
 * Flattens a calendar event into the row that the cloud stores. An event that is celebrated once
 * first loses its repeat and reminders, and the special data, the rule, the reminder codes and the
 * dates of both ends are then derived from that one copy. The flat fields and `ext_data` are
 * filled from the same derived values, so both tell of the same event.
 */
import type { Clock } from '../../base/time/clock.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { ownerOfBuiltIn, specialAccountId } from '../calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { isCelebratedOnce } from '../special_days/anniversary_milestones.ts';
import { cloudIdOfCalendar } from './calendars/calendar_cloud_ids.ts';
import { cloudDateFieldsOf, effectiveSpecialData } from './cloud_dates.ts';
import { reminderToCloudCode } from './reminder_codes.ts';
import { cloudRecurrenceOf, writeRepeatFields } from './repeat_fields.ts';

export interface EventFormNeeds {
  readonly calendars: CalendarAccountManager;
  readonly expander: RecurrenceExpander;
  /**
   * Only today's year is read from it, and the same year goes into the special data and into the
   * dates of both ends.
   */
  readonly clock: Pick<Clock, 'today'>;
}

/**
 * Says that an event has no colour of its own. The same grey, when the user has chosen it, goes as a negative number.
 */
export const noCloudColor = 0xff9e9e9e;

/**
 * Anniversaries and countdowns share code 1, so a reader cannot tell them apart by `event_type`
 * alone.
 */
const typeCodes = { none: 0, anniversary: 1, birthday: 2, countdown: 1 } as const;

/**
 * An event as the cloud keeps it: in flat fields, which say most of it, and exactly in `ext_data`. Each key is always
 * there, if without a value, and in this order.
 */
export function eventToCloudJson(stored: CalendarEvent, { calendars, expander, clock }: EventFormNeeds) {
  // Everything below has to read `event`, not `stored`. Otherwise a repeat or reminder dropped
  // here would come back in some of the fields. Without reminders `remind_list` is empty,
  // `remind_type` is 0 and the list in `ext_data` is empty too.
  const event = isCelebratedOnce(stored) ? stored.copyWith({ recurrence: null, reminders: null }) : stored;
  const { start, end, color, recurrence, reminders, categoryId } = event;
  const currentYear = clock.today.year;
  const specialData = effectiveSpecialData(event, currentYear);
  // Feeds both the flat repeat fields and `ext_data.recurrence`. The two skip flags are taken from
  // the event's own recurrence instead.
  const rule = cloudRecurrenceOf(event, expander);
  const countdownCodes = specialData?.type === 'countdown';
  // Codes of zero or less are left out here, but `ext_data.reminders` keeps those reminders. Codes
  // 0, 5 and 10 give the list "5,10" and the type 5, which is the first that is left.
  const codes = (reminders ?? [])
    .map(reminder => reminderToCloudCode(reminder, { countdownCodes }))
    .filter(code => code > 0);
  // Year, month and day come from this converted date, but hour and minute from `start` itself.
  // Without a start, all five are undefined.
  const first = start && cloudDateFieldsOf(start, specialData, { isStart: true, currentYear });
  const last = end && cloudDateFieldsOf(end, specialData, { isStart: false, currentYear });
  // `color | 0` makes a signed 32-bit number: the grey 0xff9e9e9e, chosen by the user, goes as
  // -6381922, while an event without a colour sends the same grey as 4288585374. The sign is all
  // that tells the two apart.
  return {
    title: event.title,
    desc: event.description ?? '',
    location: event.location ?? '',
    whole_day: event.allDay,
    color: color === null ? noCloudColor : color | 0,
    rss_id: cloudIdOfCalendar(calendars, categoryId),
    rss_uid: event.icsUid,
    start_year: first?.year,
    start_month: first?.month,
    start_day: first?.day,
    start_hour: start?.hour,
    start_min: start?.minute,
    end_year: last?.year,
    end_month: last?.month,
    end_day: last?.day,
    end_hour: end?.hour,
    end_min: end?.minute,
    is_lunar: specialData?.isLunar ?? false,
    start_leap_month: specialData?.isLeapMonth ?? false,
    end_leap_month: specialData?.endLeapMonth ?? false,
    event_type: typeCodes[specialData?.type ?? 'none'],
    ...writeRepeatFields(rule, start, specialData),
    remind_list: codes.join(','),
    remind_type: codes[0] ?? 0,
    exclude_date: (event.exDates ?? []).map(compactDateKey).join(','),
    is_star: event.star,
    ext_data: {
      recurrenceSkip: {
        skipHolidays: recurrence?.skipHolidays ?? false,
        skipAdjustedWorkdays: recurrence?.skipAdjustedWorkdays ?? false,
      },
      icsUid: event.icsUid,
      star: event.star,
      etag: event.etag,
      fileMark: event.fileMark || undefined,
      startTimezoneDefinition: event.startTimezoneDefinition ?? '',
      endTimezoneDefinition: event.endTimezoneDefinition ?? '',
      startTimezone: event.startTimezone ?? undefined,
      endTimezone: event.endTimezone ?? undefined,
      createdAt: event.createdAt?.toIso(),
      updatedAt: event.updatedAt?.toIso(),
      specialData: specialData?.toJson(),
      anniversary: (specialData?.type === 'anniversary' && specialData.anniversary) || undefined,
      recurrence: rule?.toJson(),
      reminders: (reminders ?? []).map(reminder => reminder.toJson()),
      start: start?.toIso(),
      end: end?.toIso(),
      recurrenceId: event.recurrenceId || undefined,
      recurrenceIdDate: event.recurrenceIdDate?.toIso(),
      // Every device has these calendars, and the cloud need not know them.
      specialCalendar: ownerOfBuiltIn(categoryId) === specialAccountId ? categoryId : undefined,
    },
  };
}
