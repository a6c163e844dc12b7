import { expect, test } from 'vitest';
import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { compareByStart } from './compare_by_start.ts';
import { TodoChecklistItem } from './todo_checklist_item.ts';
import { noSchedule, TodoItem } from './todo_item.ts';

const daily = new RecurrenceRule({ frequency: 'daily' });
const march = (day: number, hour = 0, minute = 0) => DateTime.wall(2026, 3, day, hour, minute);

/**
 * The empty tag id in the middle is deliberate: it has to survive being joined to 'a,,b' and split
 * again. The series starts on 1 March and is marked done up to 10 March.
 */
const todo = new TodoItem({
  id: 't1',
  title: '跑步',
  start: march(1, 7),
  recurrence: daily,
  exDates: [march(5, 7)],
  listId: 'sport',
  tagIds: ['a', '', 'b'],
  pendingCloudRelations: { listName: '运动', tagIds: ['a', 'x'], tagNames: ['晨', '跑'] },
  isCompleted: true,
  completedAt: march(10, 8),
  priority: 'high',
  repeatOffsetDate: march(10, 7),
  sortOrder: 4,
  trackingLink: {
    seriesId: 's1',
    projectName: '跑步',
    projectRemoteId: '9',
    recordType: '',
    isCheckIn: true,
    unit: '公里',
  },
  checklist: [new TodoChecklistItem({ content: '热身', isCompleted: true, completedAt: march(10, 7) })],
  needsCloudSync: true,
});

test('a todo comes back from its row', () => {
  const row = todo.toJson();
  expect(TodoItem.fromJson(row)).toEqual(todo);
  expect(row).toMatchObject({ tagIds: 'a,,b', priority: 3, exDates: '["2026-03-05T07:00:00.000"]' });
  const blank = new TodoItem({ id: 't2' });
  // An empty tag list is stored as '', which must come back as [] and not as a list with one empty
  // id.
  expect(TodoItem.fromJson(blank.toJson())).toEqual(blank);
  expect(blank.toJson()).toMatchObject({ tagIds: '', pendingCloudRelations: null, checklist: '[]' });
});

// What can be left out without losing user data is read leniently. A list id that is no text is
// dropped, while a null tag id becomes '' so that later tags keep their places. A repeat without a
// start is dropped too.
test.each([
  [
    { isCompleted: 1, star: true },
    { isCompleted: true, star: true, priority: 'none', tagIds: [] },
  ],
  [
    { pendingCloudRelations: '{"listId":5,"tagIds":["a",null]}' },
    { pendingCloudRelations: { tagIds: ['a', ''] } },
  ],
  [{ trackingLink: '{"series_id":"s","project_name":" "}' }, { trackingLink: null }],
  [{ recurrence: '{"frequency":0}' }, { start: null, recurrence: null }],
  [
    { trackingLink: 'x', checklist: 5 },
    { trackingLink: null, checklist: [] },
  ],
])('%j is read as %j', (json, fields) => {
  expect(TodoItem.fromJson(json)).toMatchObject(fields);
});

// These fail instead of falling back to a default. Priority 3 is 'high', and 4 has no entry; '[]'
// is valid JSON but not an object.
test.each([
  [{ tagIds: ['a'] }, TypeError],
  [{ priority: 4 }, RangeError],
  [{ checklist: '[{"content":5}]' }, TypeError],
  [{ pendingCloudRelations: '[]' }, FormatError],
  [{ start: '2025-03-?' }, FormatError],
  [{ repeatOffsetDate: 'yesterday' }, FormatError],
])('%j is refused', (json, error) => {
  expect(() => TodoItem.fromJson(json)).toThrow(error);
});

test('a repeating todo is done up to the day of its mark', () => {
  // Whole days are compared: 23:00 on 10 March is after the mark at 07:00 but still the same day,
  // so only the 11th is open.
  expect([9, 10, 11].map(day => todo.isCompletedFor(march(day, 23)))).toEqual([true, true, false]);
  expect(todo.isCompletedFor()).toBe(true);
  // Without a mark no day of a series is done, even though `isCompleted` is still true.
  expect(todo.copyWith({ repeatOffsetDate: null }).isCompletedFor(march(9))).toBe(false);
  expect(todo.copyWith({ recurrence: null }).isCompletedFor(march(11))).toBe(true);
});

test('lists place a todo where it is due', () => {
  const open = todo.copyWith({ isCompleted: false });
  // A ticked series stands at its mark, and the next due date passed in is ignored.
  expect(todo.localStartTime(march(11, 7))).toEqual(march(10, 7));
  expect(open.localStartTime(march(11, 7))).toEqual(march(11, 7));
  expect(open.copyWith({ recurrence: null }).localStartTime(null)).toEqual(march(1, 7));
  expect(open.copyWith(noSchedule).localStartTime(null)).toBeNull();
});

test('todos are ordered by day, all-day ones first, then by time', () => {
  const timed = (localStart: DateTime | null) => ({ allDay: false, localStart });
  const ordered = [
    timed(march(1, 23)),
    { allDay: true, localStart: march(2) },
    timed(march(2, 9, 5)),
    timed(march(2, 9, 30)),
    timed(null),
  ];
  // Reversed first, so that the order can only come from the comparison.
  expect([...ordered].reverse().sort(compareByStart)).toEqual(ordered);
  expect(compareByStart(timed(null), timed(null))).toBe(0);
});

// In the third row tag 'a' is removed and 'c' is added. The pending 'a' goes together with its
// name, 'x' stays, and 'c' joins with an empty name because `copyWith` passes no known tags. The
// last row shows that relations given outright are taken as they are.
test.each([
  [{ title: '散步' }, { listName: '运动', tagIds: ['a', 'x'], tagNames: ['晨', '跑'] }],
  [{ listId: 'inbox' }, { tagIds: ['a', 'x'], tagNames: ['晨', '跑'] }],
  [{ tagIds: ['', 'b', 'c'] }, { listName: '运动', tagIds: ['x', 'c'], tagNames: ['跑', ''] }],
  [{ listId: 'inbox', pendingCloudRelations: { listId: 'z' } }, { listId: 'z' }],
])('with %j the relations %j stay open', (changes, pending) => {
  expect(todo.copyWith(changes).pendingCloudRelations).toEqual(pending);
});
