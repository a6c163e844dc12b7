import { expect, test } from 'vitest';
import {
  calendarTimezoneLines,
  icsComponentBlocks,
  splitIcsComponents,
  unfoldIcsLines,
} from './content_lines.ts';
import { normalizeIcsLines } from './normalize_lines.ts';

const calendar = `BEGIN:VCALENDAR
X-WR-TIMEZONE:Asia/Shanghai
BEGIN:VEVENT
SUMMARY:Lunch
BEGIN:VALARM
TRIGGER:-PT15M
END:VALARM
END:VEVENT
begin:vevent
summary:Din
 ner
X-WR-TIMEZONE:Mars/Base
END:VEVENT
END:VCALENDAR
`;

test('a folded line loses its break and one blank', () => {
  expect(unfoldIcsLines('DESCRIPTION:ab\r\n cd\n  ef\nUID:1')).toBe('DESCRIPTION:abcd ef\nUID:1');
  expect(unfoldIcsLines('UID:1\n\n 2')).toBe('UID:1\n2');
});

test('components come with what they contain', () => {
  expect(splitIcsComponents(calendar, 'VEVENT')).toEqual([
    'BEGIN:VEVENT\r\nSUMMARY:Lunch\r\nBEGIN:VALARM\r\nTRIGGER:-PT15M\r\nEND:VALARM\r\nEND:VEVENT\r\n',
    'begin:vevent\r\nsummary:Dinner\r\nX-WR-TIMEZONE:Mars/Base\r\nEND:VEVENT\r\n',
  ]);
  expect(icsComponentBlocks(calendar, 'valarm')).toEqual(['BEGIN:VALARM\r\nTRIGGER:-PT15M\r\nEND:VALARM']);
});

test('a damaged component ends at its next END, and one that begins again starts afresh', () => {
  const damaged = 'BEGIN:VEVENT\nUID:1\nBEGIN:VEVENT\nUID:2 \n\n 3\nEND:VALARM\nUID:4\nEND:VEVENT';
  expect(icsComponentBlocks(damaged, 'VEVENT')).toEqual(['BEGIN:VEVENT\r\nUID:2 3\r\nEND:VALARM']);
  const sparse = `BEGIN:VEVENT${'\n'.repeat(1_000_000)}END:VEVENT`;
  expect(icsComponentBlocks(sparse, 'VEVENT')).toEqual(['BEGIN:VEVENT\r\nEND:VEVENT']);
});

test('only the calendar itself names its zone', () => {
  expect(calendarTimezoneLines(calendar)).toEqual(['X-WR-TIMEZONE:Asia/Shanghai']);
});

const event = `begin:vevent
dtstart;tzid=Asia/Shanghai:20240105T090000
uid;x="a:b";y=c:42
UID;broken
begin:valarm
trigger:-PT15M
begin:x-part
uid:7
end:x-part
end:valarm
begin:vtodo
uid:8
end:vtodo
end:vevent`;

test.each([
  ['with its alarms', {}, ['BEGIN:VALARM', 'TRIGGER:-PT15M', 'END:VALARM']],
  ['without alarms', { keepAlarms: false }, []],
])('an event %s in normal form', (_, options, alarm) => {
  expect([...normalizeIcsLines(event, options)]).toEqual([
    'BEGIN:VEVENT',
    'DTSTART;tzid=Asia/Shanghai:20240105T090000',
    'UID:42',
    ...alarm,
    'END:VEVENT',
  ]);
});

test('the inside of an event is treated like an event', () => {
  const lines = normalizeIcsLines('uid:1\rBEGIN:VTODO\rUID:2\rEND:VTODO\rno property', { bareEvent: true });
  expect([...lines]).toEqual(['UID:1', 'no property']);
});
