/*
 * Follows unsent changes on two devices, `a` and `b`, that share one service with faults that can
 * be switched on. To give up a change, a test works on `a` while pushes are refused, removes
 * entries through the overview, ends the fault and lets `settle` run before it compares the
 * devices. Both are started once for all the tests here, so a new test does best with ids and
 * titles of its own.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from '../../courses/data/course.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { Timetable } from '../../courses/data/timetable.ts';
import { defaultAccountId } from '../../events/calendars/built_in_calendars.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { deleteListAndMoveTodos } from '../../todos/lists/delete_todo_list.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoList } from '../../todos/store/todo_list.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { syncOverviewKey } from './sync_overview.ts';

const { service, a, b, settle } = await startTwoDevices();

const overviewOf = ({ services }: CloudDevice) => services.get(syncOverviewKey);
const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);
/**
 * The titles of `a` come first, then those of `b`, each sorted so that the order in the stores
 * does not matter.
 */
const titles = () => [a, b].map(({ todos }) => todos.todos.map(({ title }) => title).sort());

/** Does something while the service takes no changes. */
async function whileRefused(work: () => Promise<unknown>) {
  const end = service.fault('refused', { path: '/sync/push', status: 503 });
  // The fault also ends when the test fails halfway, so that it cannot reach the next one. Tests
  // that call the returned function themselves end it twice.
  onTestFinished(end);
  await work();
  // Each try moves the clock of `a` on, so that what is timed by it comes due. `failed` is worth
  // waiting for: it is not reported while a change is being sent, and `remove` does nothing for an
  // entry that is being sent.
  await vi.waitFor(() => {
    a.device.clock.advance(50);
    expect(overviewOf(a).status).toBe('failed');
  });
  return end;
}

async function removeAll() {
  // `entries` gives a new array each time, so the loop keeps to what waited at its start while
  // `remove` takes entries out of the queue.
  for (const entry of overviewOf(a).entries) await overviewOf(a).remove(entry);
}

test('changes that are taken back stay here, and what was deleted comes back', async () => {
  for (const title of ['牛奶', '面包']) await a.todos.addTodo(new TodoItem({ id: title, title }));
  await settle();
  await expect.poll(() => [overviewOf(a).status, overviewOf(a).entries]).toEqual(['allSynced', []]);

  const end = await whileRefused(async () => {
    await a.todos.deleteTodo('牛奶');
    await a.todos.updateTodo('面包', todo => todo.copyWith({ title: '全麦面包' }));
    await a.todos.addTodo(new TodoItem({ title: '鸡蛋' }));
  });
  await removeAll();
  expect(titles()[0]).toEqual(['全麦面包', '牛奶', '鸡蛋']);
  end();
  await a.kill();
  await settle();
  expect(titles()).toEqual([
    ['全麦面包', '牛奶', '鸡蛋'],
    ['牛奶', '面包'],
  ]);
  expect(overviewOf(a).status).toBe('allSynced');
});

const listOf = ({ services }: CloudDevice, { listId }: TodoItem) =>
  services.get(todoAccountStoreKey).findTodoList(listId)?.name;

/** A record that holds another one. `partOn` gives what a device has of that. */
interface Whole {
  make(device: CloudDevice): Promise<unknown>;
  delete(device: CloudDevice): Promise<unknown>;
  /**
   * Undefined or an empty string means that nothing is left; the test treats both alike.
   */
  partOn(device: CloudDevice): string | undefined;
}

const start = DateTime.wall(2025, 6, 23, 10);
/**
 * The first text of each pair is more than a label: the test finds the deletion in the queue by
 * it, as the entity type, a space and the id. The ids made below have to match it.
 */
const wholes: readonly [string, Whole][] = [
  [
    'category trip',
    {
      async make({ services }) {
        const trip = { id: 'trip', name: '旅行', color: 0xff4caf50, accountId: defaultAccountId };
        await services.get(calendarAccountManagerKey).addCategory(new CalendarCategory(trip));
        const dive = new CalendarEvent({ id: 'dive', title: '潜水', categoryId: 'trip', start });
        await services.get(eventManagerKey).addEvent(dive);
      },
      async delete(device) {
        // The change of this event is not sent yet, so it has a deletion of its own.
        await eventsOf(device).change(edit =>
          edit.saveEvent('dive', event => event.copyWith({ location: '海边' })),
        );
        await calendarDeleter(device.services).deleteCalendarCategory('trip', {
          accountId: defaultAccountId,
        });
      },
      partOn: device => eventsOf(device).getEvent('dive')?.title,
    },
  ],
  [
    'todoList home',
    {
      async make({ services, todos }) {
        await services
          .get(todoAccountStoreKey)
          .addList(new TodoList({ id: 'home', name: '家务', color: 0xff4caf50 }));
        for (const id of ['窗帘', '地毯']) {
          await todos.addTodo(new TodoItem({ id, title: id, listId: 'home' }));
        }
      },
      async delete({ device, services, todos }) {
        await todos.deleteTodo('地毯');
        // More than the 60,000 within which deletions count as made together with their owner. 地毯,
        // deleted before this, therefore stays deleted when the list comes back, while 窗帘 returns
        // with it.
        device.clock.advance(120_000);
        const list = services.get(todoAccountStoreKey).findTodoList('home');
        if (list) await deleteListAndMoveTodos(services, list, { deletedIds: new Set(['窗帘']) });
      },
      partOn: device =>
        device.todos.todos
          .filter(todo => listOf(device, todo) === '家务')
          .map(({ title }) => title)
          .sort()
          .join(),
    },
  ],
  [
    'course term',
    {
      make({ services }) {
        const meeting = new CourseMeeting({ uuid: 'rule', weekday: 1, weekMask: '1' });
        return services
          .get(courseManagerKey)
          .saveTogether([
            new Timetable({ uuid: 'term', name: '秋季', termStart: start }),
            new Course({ uuid: 'maths', timetableUuid: 'term', name: '数学', meetings: [meeting] }),
          ]);
      },
      delete: ({ services }) => services.get(courseManagerKey).deleteEntity('term'),
      // Looks at the course, although only the timetable is deleted by name: the course has to go
      // and come back with it.
      partOn: ({ services }) => services.get(courseManagerKey).coursesOfTimetable('term')[0]?.name,
    },
  ],
  [
    'recordCategory 跑步',
    {
      make: ({ services }) =>
        services
          .get(recordManagerKey)
          .createRecord(new TrackerRecord({ name: '跑步', year: 2025, month: 6, day: 23, value: '5' })),
      // Only a record is created, yet the deletion goes by its name, which is also the id in the
      // key above.
      delete: ({ services }) => services.get(recordManagerKey).deleteItem('跑步'),
      partOn: ({ services }) => services.get(recordManagerKey).recordsOfName('跑步')[0]?.value,
    },
  ],
];

test.each(wholes)(
  'a deletion that is taken back brings all that was deleted with it: %s',
  async (key, whole) => {
    await whole.make(a);
    await settle();
    // Read on `b`, so it also proves that the whole had reached the other device before anything
    // was deleted.
    const part = whole.partOn(b);
    // Without this, a part that never arrived would be undefined before and after, and the test
    // would pass for nothing.
    expect(part).toBeTruthy();
    const end = await whileRefused(() => whole.delete(a));
    expect(whole.partOn(a) ?? '').toBe('');
    // Only the owner is taken back. The deletions of its parts have to be found and undone by
    // `remove` itself.
    const owner = overviewOf(a).entries.find(entry => entry.key === key);
    if (owner) await overviewOf(a).remove(owner);
    end();
    await settle();
    const expected = part?.replace('地毯,', '');
    expect([a, b].map(whole.partOn)).toEqual([expected, expected]);
  },
);

test('what others wait for goes on to be sent', async () => {
  const end = await whileRefused(async () => {
    await a.services
      .get(todoAccountStoreKey)
      .addList(new TodoList({ id: 'garden', name: '花园', color: 0xff4caf50 }));
    await a.todos.addTodo(new TodoItem({ id: '浇水', title: '浇水', listId: 'garden' }));
  });
  const [list] = overviewOf(a).entries.filter(({ entityType }) => entityType === 'todoList');
  if (list) await overviewOf(a).remove(list);
  end();
  await settle();
  expect(b.todos.todos.filter(todo => listOf(b, todo) === '花园')).toMatchObject([{ title: '浇水' }]);
});

test('a group, of which its deletion leaves a mark, comes back too', async () => {
  const groupsOf = ({ services }: CloudDevice) => services.get(noteGroupsKey);
  const uuid = await groupsOf(a).createGroup('食谱', 0xff4caf50);
  await settle();
  // With a mark left behind, the store can still find the group. `takeDeletionBack` acknowledges
  // such a record before it takes the entry out of the queue.
  const end = await whileRefused(() => groupsOf(a).deleteGroup(uuid));
  await removeAll();
  end();
  await settle();
  expect([a, b].map(device => groupsOf(device).findGroup(uuid)?.name)).toEqual(['食谱', '食谱']);
  expect(overviewOf(a).status).toBe('allSynced');
});

test('an event of an outside calendar comes back as its server has it', async () => {
  const accountId = 'nas';
  const team = new CalendarCategory({ id: 'team', name: '团队', accountId });
  const account = new CalendarAccount({
    id: accountId,
    type: 'caldav',
    displayName: 'NAS',
    calendars: [team],
  });
  await a.services.get(calendarAccountManagerKey).addAccount(account);
  const start = DateTime.wall(2025, 6, 24, 10);
  // The remote id, the etag and the synced status make this an event that its server already has,
  // so there is something to go back to.
  const review = new CalendarEvent({
    ...{ id: 'review', title: '评审', categoryId: 'team', start },
    ...{ remoteId: '/review.ics', etag: '1', syncStatus: 'synced' },
  });
  await eventsOf(a).change(edit => edit.addEvent(review, { sync: false }));
  // The comparison uses the event as the store holds it, not the object that was passed in.
  const stored = eventsOf(a).getEvent('review');
  await eventsOf(a).deleteEvent('review');
  // The category belongs to a linked account, so `remove` takes the way through `giveUpOutside`
  // and no exchange with the cloud is needed.
  await removeAll();
  expect([eventsOf(a).getEvent('review'), overviewOf(a).entries]).toEqual([stored, []]);
});

test('who joins while another device sends hears that there is more to come', async () => {
  const end = service.fault('late', { path: '/sync/push', seconds: 0.1 });
  onTestFinished(end);
  await a.todos.change(edit => {
    for (let number = 0; number < 300; number++) edit.addTodo(new TodoItem({ title: `${number}` }));
  });
  // Not awaited: `b` has to pull while `a` is still sending, which the slow pushes leave time for.
  void a.queue.persistAndProcess();
  const unsent = async () => {
    await b.engine.pullAll();
    return overviewOf(b).othersUnsent;
  };
  await expect.poll(unsent).toBeGreaterThan(100);
  expect(overviewOf(b).status).toBe('syncing');
  end();
  await settle();
  expect([overviewOf(b).othersUnsent, overviewOf(b).status]).toEqual([0, 'allSynced']);
});

test('what is switched off is neither listed nor counted, and goes later', async () => {
  const settings = a.services.get(appSettingsKey);
  settings.setSyncScopeEnabled('todos', false);
  await a.todos.addTodo(new TodoItem({ title: '盐' }));
  await settle();
  expect([overviewOf(a).status, overviewOf(a).entries]).toEqual(['allSynced', []]);

  settings.setSyncScopeEnabled('todos', true);
  await settle();
  expect(titles()[1]).toContain('盐');
});
