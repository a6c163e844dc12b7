import { expect, test } from 'vitest';
import { SkillError } from '../../ai_client/skill_error.ts';
import { shownAnswer } from './fixtures/shown_answer.ts';
import { planLeave, queryHolidayDate } from './holiday_handlers.ts';

test.each([
  [
    'in one year',
    { year: 2027, names: ['五一', ' 冬至 ', '元旦', ''] },
    '### 2027 年节日/节气日期',
    '**劳动节**：2027年5月1日（周六），还有 **115 天**',
    '**冬至**：2027年12月22日（周三），还有 **350 天**',
    '**元旦**：2027年1月1日（周五），已过 5 天',
    '去看看节假日 holiday 1',
  ],
  [
    'the next time',
    { names: ['元旦', '腊八节', '泼水节'] },
    '### 2027、2028 年节日/节气日期',
    '**元旦**：2028年1月1日（周六），还有 **360 天**',
    '**腊八节**：2027年1月15日（周五），还有 **9 天**',
    '**泼水节**：暂未在本地节日数据中找到，建议换一种说法再试。',
    '去看看节假日 holiday 0',
  ],
  ['without a name', { year: 2027 }, '没有识别到节日或节气名称，请重新描述。'],
])('when festivals are: %s', async (_, answer, ...lines) => {
  const rows = await shownAnswer(queryHolidayDate, answer);
  expect(rows.flatMap(row => row.split(/\n+/))).toEqual(lines);
});

const away = '去看看节假日 holiday 2';

test('the guide to a holiday', async () => {
  const answer = { holiday_name: '劳动节', hint_date: '2027-05-01' };
  const [guide = '', link] = await shownAnswer(planLeave, answer);
  expect(guide.trimEnd()).toBe(`## 🎉 劳动节 拼假攻略

📅 **官方假期**：5月1日(周六) ~ 5月5日(周三)，共 **5 天**

**拼假方案**（日历中的蓝色为假期，橙色为请假）

---

### 方案一：请假 3 天
请 5月6日(周四)、5月7日(周五)、5月8日(周六)
连休 **9 天**（5月1日(周六) ~ 5月9日(周日)），多出 **1 天**免费假

### 方案二：请假 5 天
请 4月26日(周一)、4月27日(周二)、4月28日(周三)、4月29日(周四)、4月30日(周五)
连休 **12 天**（4月24日(周六) ~ 5月5日(周三)），多出 **2 天**免费假

---

⚠️ **调休上班提醒**
- 5月8日(周六) 需正常上班`);
  expect(link).toBe(away);
});

const none = '> 本次节假日前后已无可拼接的免费连休日，无需特别规划请假。';
const unpublished = '附近未找到假期数据，当前本地数据库暂不包含该节假日的放假安排。';

test.each([
  ['no more days than the user has', '2027-05-01', 3, ['请假 3 天 连休 9 天']],
  ['none at all', '2027-05-01', 0, [none]],
  ['asked about the workday before it', '2027-04-30', 3, ['请假 3 天 连休 9 天']],
  ['a day off in the middle of a week', '2027-06-09', 4, ['请假 2 天 连休 5 天', '请假 4 天 连休 9 天']],
  ['a year that is not published', '2028-10-01', 5, [`在 该节假日 ${unpublished}`]],
])('leave around a holiday: %s', async (_, hint_date, max_leave_days, expected) => {
  const [guide = ''] = await shownAnswer(planLeave, { hint_date, max_leave_days });
  const plans = [...guide.matchAll(/(请假 \d+ 天)[^#]+(连休) \*\*(\d+ 天)/g)];
  const other = guide.split('\n').filter(line => line === none || line.includes(unpublished));
  expect([...plans.map(plan => plan.slice(1).join(' ')), ...other]).toEqual(expected);
});

test('what the service says of its failure is told with what failed', async () => {
  const ask = () => Promise.reject(new SkillError('network'));
  await expect(shownAnswer(planLeave, null, { ask })).rejects.toThrow('解析拼假需求出错：网络连接异常');
  expect(await shownAnswer(planLeave, { hint_date: '国庆' })).toEqual([
    '无法识别节假日日期"国庆"，请重新描述。',
  ]);
});
