/*
 * Checks the words of a bar, both those drawn on it and those read aloud. The first depend on the
 * piece of the item that a row shows, the second on the entry alone.
 */
import { expect, test } from 'vitest';
import { barLabel, barTexts } from './bar_texts.ts';
import { entry } from './fixtures/entries.ts';

const whole = { column: 0, dayCount: 1, lane: 0, laneSpan: 1, beginsEarlier: false, endsLater: false };

// A night out is one piece without flags, so it shows its start. In the last week `beginsEarlier`
// alone, even with a `dayCount` of 1, turns the time into that of the end.
test.each([
  ['all day', entry('3'), {}, { title: 'x', time: '' }],
  ['within a day', entry('3 09:05', '3 10:00'), {}, { title: 'x', time: '09:05' }],
  ['over a night', entry('3 22:00', '4 02:00'), {}, { title: 'x', time: '22:00' }],
  ['for days', entry('2 22:00', '4 08:00'), { dayCount: 3 }, { title: '22:00 x', time: '08:00' }],
  [
    'its first week',
    entry('7 22:00', '9 08:00'),
    { dayCount: 2, endsLater: true },
    { title: '22:00 x', time: '' },
  ],
  ['its last week', entry('7 22:00', '9 08:00'), { beginsEarlier: true }, { title: 'x', time: '08:00' }],
])('the texts of a bar: %s', (_, item, piece, texts) => {
  expect(barTexts({ ...whole, ...piece, entry: { ...item, title: 'x' } })).toEqual(texts);
});

test.each([
  [entry('3', '5', { title: '旅行' }), '旅行，6月3日至6月5日'],
  [entry('3 22:00', '4 02:00', { title: '看球' }), '看球，6月3日 22:00至6月4日 02:00'],
  [
    entry('3 18:00', null, { title: '买菜', kind: 'todo', completed: true }),
    '待办，已完成，买菜，6月3日 18:00',
  ],
])('read aloud: %#', (item, label) => {
  expect(barLabel(item)).toBe(label);
});
