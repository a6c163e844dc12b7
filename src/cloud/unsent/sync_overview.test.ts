import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { defaultAccountId } from '../../events/calendars/built_in_calendars.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { syncOverviewKey } from './sync_overview.ts';

const { service, a, b, settle } = await startTwoDevices();

const overviewOf = ({ services }: CloudDevice) => services.get(syncOverviewKey);
const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);
const titles = () => [a, b].map(({ todos }) => todos.todos.map(({ title }) => title).sort());

/** Does something while the service takes no changes. */
async function whileRefused(work: () => Promise<unknown>) {
  const end = service.fault('refused', { path: '/sync/push', status: 503 });
  await work();
  await vi.waitFor(() => {
    a.device.clock.advance(50);
    expect(overviewOf(a).status).toBe('failed');
  });
  return end;
}

async function removeAll() {
  for (const entry of overviewOf(a).entries) await overviewOf(a).remove(entry);
}

test('changes that are taken back stay here, and what was deleted comes back', async () => {
  for (const title of ['牛奶', '面包']) await a.todos.addTodo(new TodoItem({ id: title, title }));
  await settle();
  expect([overviewOf(a).status, overviewOf(a).entries]).toEqual(['allSynced', []]);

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

test('a calendar whose deletion is taken back comes with its events', async () => {
  const calendars = a.services.get(calendarAccountManagerKey);
  await calendars.addCategory(
    new CalendarCategory({ id: 'trip', name: '旅行', color: 0xff4caf50, accountId: defaultAccountId }),
  );
  const start = DateTime.wall(2025, 6, 23, 10);
  await eventsOf(a).addEvent(new CalendarEvent({ id: 'dive', title: '潜水', categoryId: 'trip', start }));
  await settle();

  const end = await whileRefused(() =>
    calendarDeleter(a.services).deleteCalendarCategory('trip', { accountId: defaultAccountId }),
  );
  expect(eventsOf(a).getEvent('dive')).toBeNull();
  await removeAll();
  end();
  await settle();
  for (const device of [a, b]) {
    expect(eventsOf(device).getEvent('dive')).toMatchObject({ title: '潜水', categoryId: 'trip' });
  }
});

test('a group, of which its deletion leaves a mark, comes back too', async () => {
  const groupsOf = ({ services }: CloudDevice) => services.get(noteGroupsKey);
  const uuid = await groupsOf(a).createGroup('食谱', 0xff4caf50);
  await settle();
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
  const review = new CalendarEvent({
    ...{ id: 'review', title: '评审', categoryId: 'team', start },
    ...{ remoteId: '/review.ics', etag: '1', syncStatus: 'synced' },
  });
  await eventsOf(a).change(edit => edit.addEvent(review, { sync: false }));
  const stored = eventsOf(a).getEvent('review');
  await eventsOf(a).deleteEvent('review');
  await removeAll();
  expect([eventsOf(a).getEvent('review'), overviewOf(a).entries]).toEqual([stored, []]);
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
