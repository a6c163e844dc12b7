/*
 * Registers sample views of the date section for the gallery. Most views mount a DateTrial, some
 * with a function that brings the section into a state worth looking at: long texts, a lunar date
 * or a span of weeks. The last one opens the date sheet instead.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { OpenedSample } from '../opened_sample.tsx';
import type { DateSectionState } from './date_section.ts';
import { showDateSheet } from './date_sheet.tsx';
import { DateTrial } from './date_trial.tsx';

const days = [DateTime.wall(2027, 11, 22), DateTime.wall(2027, 12, 31)] as const;

function setLong(section: DateSectionState) {
  // Has to come before the change: it sets both zones to that of the device, and would overwrite
  // the end zone given below.
  section.setZonesShown(true);
  section.change({
    start: days[0].with({ hour: 22 }),
    end: days[0].with({ hour: 32 }),
    endTimezone: 'America/Argentina/Buenos_Aires',
  });
  section.takeRule(
    new RecurrenceRule({
      frequency: 'weekly',
      interval: 2,
      byWeekdays: ['mo', 'we', 'fr'],
      until: days[1],
      skipHolidays: true,
    }),
  );
  section.setReminders(
    [10, 45, 24 * 60].map(
      minutes =>
        new EventReminder({
          trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute),
          continuous: minutes === 45,
        }),
    ),
  );
}

/**
 * The picked date is marked as lunar, which gives the section its lunar data. A section without a
 * start would ignore both calls.
 */
function setLunar(section: DateSectionState) {
  section.setStartDate(toPickedDate(days[0], true));
  section.chooseDuration('custom');
}

function setDays(section: DateSectionState) {
  section.setAllDay(true);
  // From 22 November to 31 December are 39 days, more than the 15 from which the daily suggestion
  // appears.
  section.change({ start: days[0], end: days[1] });
}

export const screen: RegisteredScreen = {
  title: '日期与提醒',
  views: {
    日程: () => <DateTrial kind="event" />,
    待办: () => <DateTrial kind="todo" />,
    有日期的待办: () => <DateTrial kind="todo" prepare={() => {}} />,
    跨天: () => <DateTrial kind="todo" prepare={setDays} />,
    农历: () => <DateTrial kind="event" prepare={setLunar} />,
    长文字: () => <DateTrial kind="event" prepare={setLong} />,
    快捷日期: () => (
      <OpenedSample open={presenter => showDateSheet(presenter, { date: null, canClear: true })} />
    ),
  },
};
