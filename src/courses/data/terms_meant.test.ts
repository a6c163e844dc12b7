/*
 * Checks which terms a sentence is about, and which part of a name sets a term apart from others.
 * The first table combines words with the day on which they are said; the second compares two
 * names alone, as both terms start on the same day.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { nameBeside, termsMeant } from './terms_meant.ts';
import { Timetable } from './timetable.ts';

const termOf = (name: string, month: number, day: number) =>
  new Timetable({ uuid: name, name, termStart: DateTime.wall(2026, month, day) });
/** Terms in the order of the store, the last one first. */
const terms = [
  termOf('妹妹一年级', 9, 7),
  termOf('哥哥三年级', 9, 1),
  termOf('春季学期', 2, 23),
  termOf('哥哥二年级', -3, 1),
  termOf('三（1）班', -3, 1),
];

// Words from a name outweigh the day: 春季 said in October still finds the spring term.
test.each([
  ['第10周周五期中考试', '10-12', '妹妹一年级 哥哥三年级'],
  ['妹妹第10周周五期中考试', '10-12', '妹妹一年级'],
  ['哥哥第10周周五期中考试', '10-12', '哥哥三年级'],
  ['哥哥三年级的课', '10-12', '哥哥三年级'],
  ['哥哥二年级的课', '10-12', '哥哥二年级'],
  ['三（1）班第3周', '10-12', '三（1）班'],
  // What both have in their names does not tell them apart, and a figure neither.
  ['2026年年级大会', '10-12', '妹妹一年级 哥哥三年级'],
  ['第3周', '03-02', '春季学期'],
  ['春季的课有哪些', '10-12', '春季学期'],
  // Between two terms.
  ['第3周', '08-10', '妹妹一年级 哥哥三年级'],
  ['哥哥第3周', '08-10', '哥哥三年级'],
])('%s, said on %s, is about %s', (words, today, expected) => {
  const day = DateTime.parse(`2026-${today}`) ?? expect.fail();
  const found = termsMeant(terms, term => term.covers(day), words);
  // Joining the names checks their order as well as the choice.
  expect(found.map(({ name }) => name).join(' ')).toBe(expected);
});

// 大宝 has nothing that 大宝（导入） lacks, so its result is empty, while the other way round 导入 remains.
test.each([
  ['妹妹 · 2026秋', '哥哥 · 2026秋', '妹妹'],
  ['妹妹一年级', '哥哥三年级', '妹妹'],
  ['2026秋 妹妹高一上学期', '2026-2027 哥哥', '妹妹'],
  ['三（1）班', '一（2）班', '三（1）班'],
  ['八年级（3）班', '三年级（3）班', '八年级'],
  ['大宝（导入）', '大宝', '导入'],
  ['大宝', '大宝（导入）', ''],
  ['2027年春季学期', '2026-2027学年第二学期', '2027年春季学期'],
])('%s beside %s is %s', (name, other, expected) => {
  expect(nameBeside(termOf(name, 9, 1), [termOf(other, 9, 1)])).toBe(expected);
});
