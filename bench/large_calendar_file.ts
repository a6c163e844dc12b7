/*
 * Builds the text of a calendar file in memory, one block of lines per event, joined with the line
 * ends that the format asks for.
 */
import { DateTime } from '../src/base/time/date_time.ts';

/** A file of 10 MB with 24,000 events, as other programs write them: every tenth repeats, some with changed days. */
export function largeCalendarFile(): string {
  const first = DateTime.wall(2015, 1, 1, 8);
  // Turns 2015-01-01T08:00:00 into 20150101T080000.
  const stamp = (time: DateTime) => time.toIso().slice(0, 19).replaceAll(/[-:]/g, '');
  const events = Array.from({ length: 24_000 }, (_, index) => {
    // The days start over after 4000, so six events share each start.
    const start = first.addDays(index % 4000).with({ hour: 8 + (index % 10) });
    // Event 51 is a changed one and takes the UID of event 50, which repeats because 50 is a
    // multiple of ten.
    const isChanged = index % 50 === 1;
    return [
      'BEGIN:VEVENT',
      `DTSTART;TZID=Asia/Shanghai:${stamp(start)}`,
      `DTEND;TZID=Asia/Shanghai:${stamp(start.with({ minute: 50 }))}`,
      ...(index % 10 === 0 ? ['RRULE:FREQ=WEEKLY;UNTIL=20281231T155959Z;BYDAY=MO,WE'] : []),
      ...(isChanged ? [`RECURRENCE-ID;TZID=Asia/Shanghai:${stamp(start)}`] : []),
      'DTSTAMP:20260825T010000Z',
      `UID:${isChanged ? index - 1 : index}-4f1c2a7be0d94c55@calendar.example.com`,
      'CREATED:20250825T010000Z',
      `DESCRIPTION:第${index}次例会\\, 材料已放入共享文件`,
      ' 夹',
      'STATUS:CONFIRMED',
      `SUMMARY:部门例会 ${index}`,
      'TRANSP:OPAQUE',
      ...['BEGIN:VALARM', 'ACTION:DISPLAY', 'TRIGGER:-PT15M', 'END:VALARM'],
      'END:VEVENT',
    ].join('\r\n');
  });
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', ...events, 'END:VCALENDAR', ''].join('\r\n');
}
