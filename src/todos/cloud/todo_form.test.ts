import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import type { CloudKind } from '../../cloud/cloud_kind.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { seriesContext } from '../../events/series/fixtures/series.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { openTodos } from '../changes/fixtures/test_todos.ts';
import { TodoAccountStore } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { CloudRelations } from './cloud_relations.ts';
import { cloudTodos } from './cloud_todos.ts';

const monday = DateTime.wall(2025, 6, 16, 7);

/**
 * Both are filled in `beforeAll`, so the helpers below can be called from within tests and not
 * while the file loads.
 */
let device: TestDevice;
let kind: CloudKind<TodoItem>;

// The list and the tag have to be stored before a row is read, since the relations look names up
// among them. The accounts are loaded before the list is added.
beforeAll(async () => {
  device = await createTestDevice();
  const { todos, tags } = await openTodos(device);
  const accounts = new TodoAccountStore(device, noEffects);
  await accounts.load();
  await accounts.addList(new TodoList({ id: 'home', name: '家务', color: 0xff8d6e63, remoteId: '51' }));
  await tags.addTag(new TodoTag({ id: 'urgent', name: '加急', color: 0xffd81b60 }));
  const relations = new CloudRelations(todos, accounts, tags);
  kind = cloudTodos({
    ...{ ...seriesContext, todos, relations, clock: device.clock },
    queue: { waitingDeletion: () => null },
  });
});
afterAll(() => device.dispose());

/** The todo as another device gets it. */
function pulled(data: unknown, present: TodoItem | null = null): TodoItem {
  const row = { id: '7', clientId: 'run', userData: '', isDeleted: false, updateTime: 1, data };
  return kind.fromRow(row, present);
}
/**
 * The result is text rather than an object, so that a comparison also notices a change in the
 * order of keys.
 */
const sent = (todo: TodoItem) => JSON.stringify(kind.toPushItem(todo, null).data);

const full = new TodoItem({
  ...{ id: 'run', remoteId: '7', title: '跑步 🏃', description: '绕湖\n两圈', location: '玄武湖' },
  ...{ start: monday, startTimezone: 'Asia/Tokyo', startTimezoneDefinition: 'BEGIN:VTIMEZONE' },
  ...{ end: monday.addDays(1), endTimezone: 'Asia/Shanghai', endTimezoneDefinition: 'BEGIN:VTIMEZONE' },
  recurrence: new RecurrenceRule({ frequency: 'weekly', interval: 2, weekStart: 'su', skipHolidays: true }),
  exDates: [DateTime.wall(2025, 6, 30)],
  repeatOffsetDate: DateTime.wall(2025, 7, 14, 23, 59, 59),
  reminders: [
    new EventReminder({
      trigger: ReminderTrigger.relative('beforeStart', 20 * microsPerMinute),
      ...{ action: 'email', description: '带水', continuous: true, repeatCount: 3 },
      repeatInterval: microsPerMinute,
    }),
    new EventReminder({ trigger: ReminderTrigger.at(DateTime.wall(2025, 6, 16, 6, 30)) }),
  ],
  specialData: new SpecialDateData({ type: 'countdown', originYear: 2024 }),
  ...{ isCompleted: true, completedAt: DateTime.wall(2025, 6, 17, 8), star: true, priority: 'medium' },
  ...{ createdAt: DateTime.wall(2025, 6, 1, 8, 0, 0, 5), updatedAt: DateTime.wall(2025, 6, 2, 8) },
  ...{ listId: 'home', tagIds: ['default_tag_work', 'urgent'], sortOrder: -3 },
  trackingLink: {
    ...{ seriesId: 'run', projectName: '跑步', projectRemoteId: '12' },
    ...{ recordType: 'count', isCheckIn: true, unit: '公里' },
  },
  checklist: [
    new TodoChecklistItem({ content: '热身', isCompleted: true, completedAt: monday, createdAt: monday }),
    new TodoChecklistItem({ content: '拉伸' }),
  ],
  handPlace: { id: 'swim', sortOrder: -3, step: 1 },
  unknownCloudFields: { mood: '😀', ext_data: { weather: { wind: 3 } } },
});

test('a todo comes back as it was, with every field, and is the same text each time', () => {
  // Parsing the text drops the keys that are undefined, as happens on the real way through the
  // cloud.
  const back = pulled(JSON.parse(sent(full)));
  expect(back).toEqual(full);
  expect(sent(back)).toBe(sent(full));
  expect(sent(TodoItem.fromJson(full.toJson()))).toBe(sent(full));
  expect(kind.toPushItem(full, null)).toMatchObject({ clientId: 'run', userData: '11' });

  // Fields that only this device keeps, or that are tested by themselves below.
  const others = ['syncStatus', 'syncRetryCount', 'lastSyncAttempt', 'syncError', 'deletedAt'];
  // A field belongs in this list if `full` leaves it at its default on purpose.
  others.push('categoryId', 'color', 'allDay', 'needsCloudSync', 'pendingCloudRelations');
  const blank = Object.entries(new TodoItem({ id: 'blank' }));
  const unused = blank.filter(([name, value]) => Reflect.get(full, name) === value).map(([name]) => name);
  expect(unused.filter(name => !others.includes(name))).toEqual([]);
});

test('a todo that was ticked at home was done at the same moment when it is renamed abroad', () => {
  const [home, abroad] = ['Asia/Shanghai', 'America/New_York'].map(
    id => findZone(id) ?? expect.unreachable(),
  );
  setDeviceTimeZone(home ?? expect.unreachable());
  const evening = DateTime.wall(2027, 6, 18, 20, 30);
  const checklist = [new TodoChecklistItem({ content: '热身', completedAt: evening, createdAt: evening })];
  const stored = new TodoItem({ title: '还书', isCompleted: true, completedAt: evening, checklist }).toJson();
  setDeviceTimeZone(abroad ?? expect.unreachable());
  const renamed = TodoItem.fromJson(stored).copyWith({ title: '还书和碟' });
  // Months count from 0 in `Date.UTC`, so 5 is June. 20:30 in Shanghai is 12:30 UTC, and this
  // moment must be sent, not 20:30 in New York.
  const seconds = Date.UTC(2027, 5, 18, 12, 30) / 1000;
  expect(JSON.parse(sent(renamed))).toMatchObject({ complete_time: seconds });
  // The checklist is a JSON text within the data, so it takes a second parse.
  expect(JSON.parse(JSON.parse(sent(renamed)).checklist)).toMatchObject([
    { complete_time: seconds, create_time: seconds },
  ]);
});

test('other todos too', () => {
  const [lunarNewYear, allDay] = [DateTime.wall(2026, 2, 17), { allDay: true }];
  const lunar = { isLunar: true, originYear: 2026, lunarMonth: 1, lunarDay: 1 };
  const todos = [
    new TodoItem({ title: '' }),
    new TodoItem({ title: '买菜', listId: 'work', description: '葱' }),
    new TodoItem({ title: '交房租', start: monday, ...allDay }),
    new TodoItem({ title: '拜年', start: lunarNewYear, ...allDay, specialData: new SpecialDateData(lunar) }),
  ];
  for (const todo of todos) {
    const { id, remoteId, listId, ...fields } = todo;
    expect(pulled(JSON.parse(sent(todo)))).toMatchObject({ ...fields, listId: listId || 'inbox' });
  }
});

test('the same days of a series are done on each device', () => {
  // Not all lunar months have 30 days, so a series on the 30th has to cope with months that lack
  // its day.
  const lunarData = new SpecialDateData({ isLunar: true, lunarMonth: 5, lunarDay: 30 });
  const monthly = { frequency: 'monthly' } as const;
  const rules: readonly [ConstructorParameters<typeof RecurrenceRule>[0], SpecialDateData?][] = [
    [monthly],
    [{ ...monthly, interval: 2, monthlyType: { type: 'MonthlyDay', days: [31] } }],
    [{ ...monthly, monthlyType: { type: 'MonthlyDay', days: [1, 15, -1] } }],
    [{ ...monthly, monthlyType: { type: 'MonthlyWeekday', weekNumber: 2, weekday: 'tu' } }],
    [{ ...monthly, monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' } }],
    [monthly, lunarData],
    [{ frequency: 'yearly' }, lunarData],
    [{ frequency: 'daily', skipHolidays: true, count: 300 }],
    [{ frequency: 'daily', dateFilter: 'legalHoliday' }],
    [{ frequency: 'weekly', byWeekdays: ['mo', 'su'], skipAdjustedWorkdays: true }],
  ];
  for (const [rule, specialData = null] of rules) {
    // The 31st is missing in many months, which makes the monthly rules differ in how they pass
    // over short ones.
    const start = DateTime.wall(2025, 1, 31, 9);
    const series = new TodoItem({ start, recurrence: new RecurrenceRule(rule), specialData });
    // 800 days cover more than two years, so that yearly rules also have more than one day to
    // count.
    const days = daysOfSeries(seriesContext.expander, series, start, start.addDays(800));
    const doneOf = (todo: TodoItem) => days.filter(day => todo.isCompletedFor(day)).length;
    // The number is a place in `days`: the mark is set one day before that occurrence. With 0
    // nothing is done yet, and if the series has too few days the mark is null.
    for (const done of [0, 1, 2, 3, 11]) {
      // A mark also lies between two days of the series, as after a change of its rule.
      const mark = days[done]?.addDays(-1) ?? null;
      const ticked = series.copyWith({ repeatOffsetDate: mark });
      // The numbers of done days are compared, not the marks, because a mark between two days
      // comes back on the earlier one. The rule stands on both sides so that a failure shows which
      // one it was.
      expect([rule, doneOf(pulled(JSON.parse(sent(ticked))))]).toEqual([rule, doneOf(ticked)]);
    }
  }
});

test('rows of others are read as far as they make sense', () => {
  // The year is a text among numbers, since rows may hold either.
  const at = { is_remind: 1, year: '2025', month: 6, day: 16, hour: 7, min: 30 };
  const start = DateTime.wall(2025, 6, 16, 7, 30);
  const rows: readonly [object, object][] = [
    [{}, { title: '', priority: 'high', start: null, reminders: null, listId: 'inbox', star: false }],
    [
      { priority: 3, complete: 1, is_topmost: true },
      { priority: 'none', isCompleted: true, star: true },
    ],
    [
      { priority: -1, complete: '1' },
      { priority: 'none', isCompleted: false },
    ],
    [
      { ...at, is_remind: false, remind_list: '3' },
      { start: null, reminders: null },
    ],
    [
      { ...at, year: 0 },
      { start: null, end: null },
    ],
    [
      { ...at, end_day: 18 },
      { start, end: start.addDays(2) },
    ],
    [{ ...at, remind_type: 2 }, { reminders: [expect.objectContaining({ continuous: false })] }],
    // This is the first day of the fifth lunar month.
    [{ ...at, month: 5, day: 1, is_lunar: true }, { start: DateTime.wall(2025, 5, 27, 7, 30) }],
    [
      { ...at, is_lunar: true, ext_data: { specialData: { isLunar: true, lunarMonth: 5, lunarDay: 21 } } },
      { start },
    ],
    [{ ...at, exclude_date: '20250617,,2025061' }, { exDates: [DateTime.wall(2025, 6, 17)] }],
    [
      {
        ...{ ...at, repeat_type: 1 },
        complete_list: '[{"date":"20250618"},{"date":"20250617"},{"date":"2025-06-20"}]',
      },
      { repeatOffsetDate: DateTime.wall(2025, 6, 18, 23, 59, 59) },
    ],
    [{ checklist: '[{"content":"葱"},{"completed":true},7]' }, { checklist: [{ content: '葱' }] }],
    [{ checklist: '[{', complete_list: 7 }, { checklist: [] }],
    [
      { ext_data: '{"start":"2025-06-16T07:30:00.000","priority":1,"star":true}' },
      { start, priority: 'low' },
    ],
    [{ tag: '加急' }, { tagIds: ['urgent'], pendingCloudRelations: {} }],
  ];
  // Just the named fields are compared, so a row can be about one thing and leave the rest open.
  for (const [row, todo] of rows) expect(pulled(row)).toMatchObject(todo);
  // Without an error the user would lose what is meant there.
  expect(() => pulled('todo')).toThrow('待办 remoteId=7 的数据为空或格式无效');
  // No priority has the index 9, and an empty object is no reminder. Guessing a value for them
  // would replace what the user chose.
  expect(() => pulled({ ext_data: { priority: 9 } })).toThrow();
  expect(() => pulled({ ext_data: { reminders: [{}] } })).toThrow();
});
