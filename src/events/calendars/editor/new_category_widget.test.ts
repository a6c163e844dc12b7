import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import { Services } from '../../../app_state/services.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { type CalendarAccountManager, calendarAccountManagerKey } from '../calendar_account_manager.ts';
import { CalendarCategory } from '../calendar_category.ts';
import { calendarDeleter } from '../calendar_deleter.ts';
import {
  type CalendarSubscriptions,
  calendarSubscriptionsKey,
  SubscriptionError,
} from '../calendar_subscriptions.ts';
import { NewCategoryWidgetState } from './new_category_widget.ts';

let device: TestDevice;
let services: Services;
let calendars: CalendarAccountManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  calendars = services.get(calendarAccountManagerKey);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * The saved list grows by one for each successful save, so its length tells how often onSaved was
 * called.
 */
function openForm(props: Partial<NewCategoryWidgetState['props']> = {}) {
  const saved: CalendarCategory[] = [];
  const form = new NewCategoryWidgetState({ services, onSaved: category => saved.push(category), ...props });
  return { form, saved };
}

function find(id: string): CalendarCategory {
  const category = calendars.findCalendarCategory(id);
  if (!category) throw new Error(`No calendar ${id}`);
  return category;
}

test('new calendars begin with colours that no other one has', async () => {
  // Each calendar is saved before the next form opens, because a form picks its colour from the
  // existing calendars when it is created.
  for (const name of ['旅行', '健身', '阅读']) {
    const { form } = openForm();
    form.setName(name);
    await form.save();
  }
  const colors = calendars.allCalendarCategories.map(({ color }) => color);
  expect(new Set(colors).size).toBe(colors.length);
});

test.each([
  ['', null, '名称不能为空'],
  ['   ', null, '名称不能为空'],
  [' 工作 ', null, '"工作" 是系统保留默认分类名称，请换一个名称'],
  ['抢票', null, '"抢票" 是系统保留默认分类名称，请换一个名称'],
  ['工作', 'default_category_family', '"工作" 是系统保留默认分类名称，请换一个名称'],
  ['家庭', 'default_category_family', ''],
  ['旅行', null, ''],
])('the name "%s" for %s: %s', async (name, id, refusal) => {
  if (id) {
    const category = find(id);
    // Renamed first, since a name equal to the stored one is accepted before the reserved names
    // are looked at. Now '家庭' passes because it is reserved for this very calendar, and '工作' fails
    // because it belongs to another.
    await calendars.updateCategoriesAndSync([category], current => current.copyWith({ name: '从前' }));
  }
  const { form, saved } = openForm({ category: id ? find(id) : undefined });
  form.setName(name);
  await form.save();
  expect([form.nameError, saved.length]).toEqual([refusal, refusal === '' ? 1 : 0]);
});

test('an edit changes what the user has changed, and nothing that is gone', async () => {
  await calendars.addCategory(
    new CalendarCategory({ id: 'trips', name: '旅行', accountId: 'default_account' }),
  );
  const { form, saved } = openForm({ category: find('trips') });
  // Changes the colour behind the open form, which still holds the old one. As the user did not
  // touch the colour there, the save leaves it out and the black stays.
  await calendars.updateCategoriesAndSync([find('trips')], current =>
    current.copyWith({ color: 0xff000000 }),
  );
  form.setName('远行');
  await form.save();
  expect(saved).toEqual([find('trips')]);
  expect(find('trips')).toMatchObject({ name: '远行', color: 0xff000000 });
  form.setColor(0xff00ff00);
  await form.save();
  expect(find('trips').color).toBe(0xff00ff00);

  // With the calendar gone, the update returns nothing, so the form reports it and onSaved is not
  // called a third time.
  await calendarDeleter(services).deleteCalendarCategory('trips');
  await form.save();
  expect([form.error, saved.length, calendars.findCalendarCategory('trips')]).toEqual([
    '这个日历已被删除',
    2,
    null,
  ]);
});

test('a form that cannot be saved stays as it is, for another try', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { form, saved } = openForm();
  form.setName('旅行');
  // A storage error leaves the form's text empty, because the store has told the user already; any
  // other error is shown as unknown.
  for (const [failure, text] of [
    [new SqlError('full', 'disk full'), ''],
    [new Error('?'), '未知错误'],
  ] as const) {
    vi.spyOn(calendars, 'addCategory').mockRejectedValueOnce(failure);
    const saving = form.save();
    // The flag is set before the first await in save, so it can be seen without waiting.
    expect(form.isSaving).toBe(true);
    await saving;
    expect([form.isSaving, form.error, form.name, saved]).toEqual([false, text, '旅行', []]);
  }
  await form.save();
  expect(saved).toMatchObject([{ name: '旅行', accountId: 'default_account', isWritable: true }]);
});

test('a subscription is stored once it could be read, and only once', async () => {
  // The first read of the address fails, and later the first storing of events fails too, so it
  // takes three saves to get through both.
  const subscriptions: CalendarSubscriptions = {
    fetchEvents: vi
      .fn()
      .mockRejectedValueOnce(new SubscriptionError('无法找到链接所指向的日历文件（404）。'))
      .mockResolvedValue({ events: [], isWhole: true, name: '赛程' }),
    replaceEvents: vi.fn().mockRejectedValueOnce(new SqlError('busy', '')).mockResolvedValue(undefined),
  };
  const withThem = new Services(services).provide(calendarSubscriptionsKey, subscriptions);
  vi.spyOn(console, 'error').mockReturnValue();
  const { form, saved } = openForm({ services: withThem, subscribes: true });
  const stored = () => calendars.findAccount('subscription_account')?.calendars ?? [];
  // Only the address is refused: a new subscription may stay nameless, as its calendar file can
  // bring a name.
  await form.save();
  expect([form.nameError, form.urlError]).toEqual(['', '请输入URL地址']);

  form.setUrl(' https://example.com/a.ics ');
  await form.save();
  expect([form.error, stored()]).toEqual(['无法找到链接所指向的日历文件（404）。', []]);
  // The address is read now and the calendar is added, but storing its events fails. The error
  // stays empty as it is an SqlError, and onSaved is not called.
  await form.save();
  expect([form.error, saved]).toEqual(['', []]);
  // The calendar from the last try is found by its id and updated instead of added again, so the
  // account holds just one.
  await form.save();
  expect(saved).toEqual(stored());
  expect(saved).toMatchObject([
    { name: '赛程', calendarUrl: 'https://example.com/a.ics', isWritable: false },
  ]);

  // The server of the subscription may be away when only the name changes.
  vi.mocked(subscriptions.fetchEvents).mockRejectedValue(new SubscriptionError('网络连接失败'));
  // An edit reads the address only if it differs from the stored one, so the new name is saved
  // although reading fails.
  const { form: other } = openForm({ services: withThem, category: saved[0] });
  other.setName('赛程表');
  await other.save();
  expect([other.error, stored()[0]?.name]).toEqual(['', '赛程表']);
  // Another address must be read before it is stored, so this time the failure reaches the form.
  other.setUrl('https://example.com/b.ics');
  await other.save();
  expect(other.error).toBe('网络连接失败');
});

test('a new subscription that was left by mistake is still there, until it is given up', () => {
  const open = () => {
    const { form } = openForm({ subscribes: true });
    // The draft is read when the form starts, not when it is created, so the form is attached
    // before its fields are compared.
    form.attach(() => {});
    return form;
  };
  const form = open();
  form.setName('赛程');
  form.setUrl('https://example.com/a.ics');
  expect(open()).toMatchObject({ name: '赛程', url: 'https://example.com/a.ics' });
  form.dropDraft();
  expect(open()).toMatchObject({ name: '', url: '' });
});
