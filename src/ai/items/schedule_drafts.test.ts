import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { todosFromAnswer } from '../../events/operations/todos_from_answer.ts';
import { deadlineNoticeTitle, findDeadlineNotice } from './deadline_notice.ts';
import { collectStreamedEvents, draftEventsText, draftsFromExtractAnswer } from './schedule_drafts.ts';

const today = DateTime.wall(2026, 2, 10);
const meeting = {
  ...{ title: '周会 {一}', start: '2026-03-01T09:00:00', end: '2026-03-01T10:30:00' },
  ...{ description: '带电脑', reminders: [{ trigger: {} }] },
};

test('An event is shown as soon as it is complete, and once', () => {
  const whole = `{"events": [${JSON.stringify(meeting)}, ${JSON.stringify(meeting)}, {"title": ""}], "todos": [{}]}`;
  const end = whole.indexOf('}, {"title":"周会') + 1;
  expect(collectStreamedEvents(whole.slice(0, end - 1))).toEqual([]);
  expect(collectStreamedEvents(whole.slice(0, end))).toEqual([meeting]);
  expect(collectStreamedEvents(whole)).toEqual([meeting, { title: '' }]);
  const noticed = { ...meeting, allDay: true, description: `各位：\n${'一'.repeat(90)}` };
  expect(draftEventsText([meeting, { ...meeting, title: ' ' }, noticed])).toBe(
    `- **2026-03-01** 09:00~10:30 周会 {一}（带电脑）\n- **2026-03-01** 周会 {一}（各位： ${'一'.repeat(52)}...）`,
  );
});

test('What a notice speaks of stands on its deadline, also when the service has found nothing', () => {
  const notice = '【通知】您的域名将于2026年3月1日到期，请尽快续费。';
  const day = { start: '2026-03-01T00:00:00.000', end: '2026-03-01T00:00:00.000', allDay: true };
  const draftsOf = (answer: object, input = notice) =>
    draftsFromExtractAnswer(`好的：\n${JSON.stringify(answer)}`, input, today);
  expect(draftsOf({ events: [] }).events).toEqual([{ title: '域名到期', description: notice, ...day }]);
  const [onDay, later] = ['2026-02-10T09:00:00', '2026-02-12T09:00:00'].map(start => ({
    title: '续费',
    start,
  }));
  expect(draftsOf({ todos: [onDay, later] }).todos).toEqual([{ ...onDay, ...day }, later]);
  expect(draftsOf({ events: [] }, '今天吃什么')).toEqual({ events: [], todos: [] });
});

test.each([
  ['【系统通知】您的应用将于2026年3月1日到期，请尽快续费', '到期'],
  ['开发者账号将于2026-03-01到期', '开发者账号到期'],
  ['尊敬的用户，会员 2026/3/1 过期：https://example.com', '会员 过期'],
  ['会员2026年3月1日到期吗？', null],
  ['2026年2月30日截止', null],
])('The title of a deadline: %s', (text, title) => {
  const notice = findDeadlineNotice(text);
  expect(notice && deadlineNoticeTitle(text, notice.dateText, notice.keyword)).toBe(title);
});

test('Todos of an answer are cleaned, and each is there once', () => {
  const titles = ['1. 写周报', '- 写周报', '{"a":1}', '', '一'.repeat(81), '```json 买菜```'];
  const many = Array.from({ length: 25 }, (_, index) => `事项${index}`);
  const todosOf = (...list: readonly string[]) =>
    todosFromAnswer({ todos: list.map(title => ({ title })) })?.map(({ title }) => title);
  expect(todosOf(...titles)).toEqual(['写周报', '买菜']);
  expect(todosOf(...many)).toHaveLength(20);
  expect(todosFromAnswer([])).toBeNull();
});
