/*
 * Checks how names are packed into rows, how two lists share a number of rows, and which chips can
 * be searched for.
 */
import { expect, test } from 'vitest';
import { balanceActivityRows, fitActivityRows, isActivity } from './activity_rows.ts';

/** A room in which each character has ten pixels, with four between two chips. */
const room = (width: number, overflowMarker = true) => ({
  width,
  overflowMarker,
  measure: (text: string) => text.length * 10,
});
const five = ['嫁娶', '出行', '祭祀', '祈福', '开光'];

// Two names take 20 + 4 + 20 = 44 pixels. With the marker it is 44 + 4 + 30 = 78, so a width of 78
// holds exactly two names and "+3项", or three names without it.
test.each<[string, readonly string[], number, ReturnType<typeof room>, readonly (readonly string[])[]]>([
  ['all have room', ['嫁娶', '出行'], 1, room(44), [['嫁娶', '出行']]],
  ['the rest is counted', five, 1, room(78), [['嫁娶', '出行', '+3项']]],
  ['the rest is left out', five, 1, room(78, false), [['嫁娶', '出行', '祭祀']]],
  ['a word too long for a row', ['嫁娶', '进人口纳财'], 3, room(40), [['嫁娶'], ['+1项']]],
  ['no room for a word and the number of others', five, 1, room(40), [['嫁娶']]],
  ['no room for anything', five, 2, room(10), []],
])('%s', (_, names, mostRows, room, rows) => {
  expect(fitActivityRows(names, mostRows, room)).toEqual(rows);
});

test('further rows go to the list that hides more, and to 宜 first', () => {
  const counts = (budget: number | null) => {
    const { yi, ji } = balanceActivityRows(five, [...five, '安床'], budget, room(54));
    return [yi.length, ji.length];
  };
  // One row of 54 holds a name and the marker, so at first 宜 hides four and 忌 five: the third row
  // goes to 忌. That one then hides three, so the fourth goes to 宜.
  expect([counts(2), counts(3), counts(4), counts(null)]).toEqual([
    [1, 1],
    [1, 2],
    [2, 2],
    [3, 3],
  ]);
});

test('no days are searched for 诸事不宜 and what counts the rest', () => {
  expect(['嫁娶', '+3项', '诸事不宜', '馀事勿取', '无'].filter(isActivity)).toEqual(['嫁娶']);
});
