/*
 * Checks the words that `wordsForChanges` makes of stored changes. The records below are paired as
 * before and after: null before means created, null after means deleted. The table lists the
 * expected words first, then the kind and the changes.
 */
import { expect, test } from 'vitest';
import type { StoredChange } from '../../app_state/effects.ts';
import type { SyncEntityType } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { wordsForChanges } from './words_for_changes.ts';

const start = DateTime.wall(2027, 1, 2, 20);
const meeting = new CalendarEvent({
  id: 'meeting',
  title: '开会',
  start,
  end: DateTime.wall(2027, 1, 2, 21),
});
const series = meeting.copyWith({ recurrence: new RecurrenceRule({ frequency: 'daily' }) });
/**
 * Ends when it starts, so its words show one time and no span.
 */
const moved = new CalendarEvent({ id: 'moved', title: '晨会', start, end: start });
/**
 * `used` differs from `work` only in `usedAt`, which is not worth telling; `renamed` has another
 * name, which is.
 */
const [work, renamed, used] = [{ name: '工作' }, { name: '公司' }, { name: '工作', usedAt: 5 }];

test('a series is told with its first day, not with one that it leaves out', () => {
  // Two days after Saturday, January 2 is Monday, January 4. The words must take their date from
  // here and not from the item's own start.
  const onMonday = () => start.addDays(2);
  expect(wordsForChanges('event', [{ before: null, after: series }], 2027, onMonday)).toBe(
    '已保存，1月4日 周一 20:00 - 21:00 开会',
  );
});

test.each<[string | null, SyncEntityType, ...StoredChange[]]>([
  ['已保存，1月2日 周六 20:00 - 21:00 开会', 'event', { before: null, after: meeting }],
  ['已删除，1月2日 周六 20:00 - 21:00 开会', 'event', { before: meeting, after: null }],
  [
    '已保存，1月2日 周六 20:00 晨会',
    'event',
    { before: series, after: meeting },
    { before: null, after: moved },
  ],
  ['已删除 2 项', 'event', { before: meeting, after: null }, { before: moved, after: null }],
  [null, 'event', { before: null, after: meeting.copyWith({ isDraft: true }) }],
  ['已保存，公司', 'todoList', { before: work, after: renamed }],
  [null, 'todoList', { before: work, after: used }],
  [null, 'note', { before: { title: '读' }, after: { title: '读书' } }],
])('%s is said after a change of %s', (words, kind, ...changes) => {
  expect(wordsForChanges(kind, changes, 2027)).toBe(words);
});
