import { expect, test } from 'vitest';
import { day } from '../../events/special_days/fixtures/special_event.ts';
import { formatAlmanacAnswer } from './almanac_answers.ts';
import { queryAlmanac, queryAuspiciousDay } from './almanac_handlers.ts';
import { shownAnswer } from './fixtures/shown_answer.ts';

test('the almanac of a day, and where it leads to', async () => {
  const [text, link, hints] = await shownAnswer(
    queryAlmanac,
    { target_date: '2027-01-09' },
    {
      intent: { action: 'query_almanac', nextActions: ['query_weather'], fields: {} },
    },
  );
  expect(text?.split('\n').slice(0, 5)).toEqual([
    '### 2027-01-09 周六 老黄历',
    '- 农历：腊月初二',
    '- 干支：丙午年 辛丑月 戊子日',
    '- 值神：天刑 · 闭日',
    '- 宜：祭祀、沐浴',
  ]);
  expect(link).toBe('去看看黄历 almanac 2027-01-09');
  expect(hints).toContain('下一步你可以继续说：');
});

test.each([
  ['2027-01-06', '搬家', '这一天适合入宅，可以优先考虑。'],
  ['2027-01-07', '搬家', '这一天不太适合入宅，建议换个日子。'],
  ['2027-01-07', '理发', '这一天不太适合理发，建议换个日子。'],
  ['2027-01-09', '理发', '黄历里没有明确写到理发，属于中性日，建议结合你的实际安排再判断。'],
])('%s for %s: %s', (date, activity, verdict) => {
  const text = formatAlmanacAnswer(day(date), activity);
  expect(text.split('\n').at(-1)).toBe(verdict);
});

test.each([
  [
    'a range the wrong way round, with more days than are listed',
    { activity: '搬家', start_date: '2027-03-01', end_date: '2027-01-01' },
    ['### 2027-01-01 到 2027-03-01 宜入宅的日子', '- 共找到 13 天', '- 2027-01-05 周二 · 农历冬月廿八'],
    '- 其余 1 天可继续缩小范围后再查。',
  ],
  [
    'weekends, from today on',
    { activity: '结婚', weekend_only: true },
    ['### 2027-01-06 到 2027-02-05 宜嫁娶的日子', '- 已按周末筛选', '- 共找到 1 天'],
    '- 2027-01-30 周六 · 农历腊月廿三',
  ],
  [
    'what the almanac does not know',
    { activity: '领证' },
    ['### 2027-01-06 到 2027-02-05 宜领证的日子', '- 这段时间内没有筛到明显宜领证的日子。'],
    '- 可以换一个更长的时间范围，或放宽到工作日一起看。',
  ],
  ['nothing', { activity: ' ' }, [], '没有识别到要查询的事项，请再说具体一点。'],
])('good days for %s', async (_, read, first, last) => {
  const [text = ''] = await shownAnswer(queryAuspiciousDay, read);
  const lines = text.split('\n');
  expect(lines.slice(0, first.length)).toEqual(first);
  expect(lines.at(-1)).toBe(last);
});
