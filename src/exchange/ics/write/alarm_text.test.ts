import { expect, test } from 'vitest';
import { microsPerMinute } from '../../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../../events/model/event_reminder.ts';
import { writeIcsAlarm } from './alarm_text.ts';

const beforeStart = ReminderTrigger.relative('beforeStart', 90 * microsPerMinute);

test.each<[ConstructorParameters<typeof EventReminder>[0], string, string]>([
  [{ trigger: beforeStart }, '会议', 'DISPLAY TRIGGER:-PT1H30M DESCRIPTION:会议'],
  [{ trigger: ReminderTrigger.relative('afterStart', 0) }, '', 'DISPLAY TRIGGER:PT0M DESCRIPTION:Reminder'],
  [
    {
      trigger: ReminderTrigger.relative('beforeEnd', 1440 * microsPerMinute),
      action: 'email',
      description: '',
    },
    '会议',
    'EMAIL TRIGGER;RELATED=END:-PT24H DESCRIPTION:',
  ],
  [
    { trigger: ReminderTrigger.at(null), action: 'audio', repeatCount: 3 },
    '',
    'AUDIO TRIGGER;VALUE=DATE-TIME:19700101T000000Z',
  ],
  [
    { trigger: beforeStart, action: 'custom', continuous: true, repeatCount: 3, repeatInterval: 5_000_000 },
    '',
    'CUSTOM X-CVCAL-CONTINUOUS:TRUE TRIGGER:-PT1H30M REPEAT:3 DURATION:PT5S',
  ],
])('the alarm of %o', (reminder, title, lines) => {
  expect(writeIcsAlarm(new EventReminder(reminder), title).split('\r\n').join(' ')).toBe(
    `BEGIN:VALARM ACTION:${lines} END:VALARM `,
  );
});
