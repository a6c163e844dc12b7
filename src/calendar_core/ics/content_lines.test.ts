/*
 * Checks how folded lines are joined, both strictly and across blank lines, and how a calendar is
 * cut into blocks of one component.
 */
import { expect, test } from 'vitest';
import { icsLines, splitIcsComponents, unfoldIcsLines } from './content_lines.ts';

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
  // Only the break right before the blank is removed; the other one stays and keeps "2" apart from
  // UID:1.
  expect(unfoldIcsLines('UID:1\n\n 2')).toBe('UID:1\n2');
});

test('components come with what they contain', () => {
  expect(splitIcsComponents(calendar, 'VEVENT')).toEqual([
    'BEGIN:VEVENT\r\nSUMMARY:Lunch\r\nBEGIN:VALARM\r\nTRIGGER:-PT15M\r\nEND:VALARM\r\nEND:VEVENT\r\n',
    'begin:vevent\r\nsummary:Dinner\r\nX-WR-TIMEZONE:Mars/Base\r\nEND:VEVENT\r\n',
  ]);
});

test('the lines of a damaged file are joined across blank ones, however many', () => {
  // The blank after "UID:2" belongs to the value and stays, while the one before "3" marks the
  // fold and goes.
  expect([...icsLines('UID:2 \n\n 3\r\r\n\tSUMMARY:x\rEND:VEVENT')]).toEqual([
    'UID:2 3SUMMARY:x',
    'END:VEVENT',
  ]);
  expect([...icsLines(`BEGIN:VEVENT${'\n'.repeat(1_000_000)}END:VEVENT`)]).toEqual([
    'BEGIN:VEVENT',
    'END:VEVENT',
  ]);
});
