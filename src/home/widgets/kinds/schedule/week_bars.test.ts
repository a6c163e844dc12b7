/*
 * Checks how barsOfDays cuts spans to a week and spreads them over lanes. Each bar becomes a line
 * with its lane, its title with marks where the span goes on, and column+days, so a whole week can
 * be compared at once.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../../base/time/date_time.ts';
import { sampleItem } from '../samples/sample_items.ts';
import { sampleMonth } from '../samples/sample_schedules.ts';
import { barsOfDays } from './week_bars.ts';

const monday = DateTime.wall(2027, 2, 22).epochDay;

function lines(spans: Parameters<typeof barsOfDays>[0], firstDay = monday) {
  return barsOfDays(spans, firstDay).map(
    ({ span, column, dayCount, lane, beginsEarlier, endsLater }) =>
      `${lane}: ${beginsEarlier ? '‹' : ''}${span.title}${endsLater ? '›' : ''} ${column}+${dayCount}`,
  );
}

test('bars that share a day lie on lanes of their own, the long ones above', () => {
  // Days count from Monday, so -1 is the Sunday before.
  const span = (title: string, first: number, last = first) => ({
    ...{ ...sampleItem(title, title, '', 0), firstDay: monday + first, lastDay: monday + last },
  });
  const spans = [
    span('一天', 1),
    span('出差', 1, 3),
    span('年假', -2, 1),
    span('搬家', 2, 9),
    span('以前', -1),
  ];
  // 以前 ended on Sunday and is left out. 年假 ends on Tuesday, which frees lane 0 for 搬家 on
  // Wednesday.
  expect(lines(spans)).toEqual(['0: ‹年假 0+2', '1: 出差 1+3', '2: 一天 1+1', '0: 搬家› 2+5']);
});

test('what begins at the end of a short month goes on into the next one', () => {
  const long = sampleMonth(monday).filter(({ firstDay, lastDay }) => lastDay > firstDay);
  // 27 February 2027 is a Saturday, column 5. Three days from there reach 1 March, the Monday of
  // the next week.
  expect(lines(long)).toEqual(['0: 客户项目 0+3', '0: 假期旅行› 5+2']);
  expect(lines(long, monday + 7)).toEqual(['0: ‹假期旅行 0+1']);
});
