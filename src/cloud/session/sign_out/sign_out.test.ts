/*
 * Signs accounts out and in on test devices and follows where their data goes. What the cloud has
 * leaves the device, what was not sent rests out of sight until its owner returns, and what is
 * made while nobody is signed in belongs to nobody. The tests control what counts as sent by the
 * place of settle: changes made after it are still waiting when the account leaves. A check right
 * after signIn, without settle, looks at what the device itself gives back, while a second, new
 * device shows what has reached the cloud.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../../tests/harness/cloud_device.ts';
import { keepEveryKindOfData } from '../../../../tests/harness/every_kind_of_data.ts';
import { newDevices } from '../../../../tests/harness/new_devices.ts';
import { shownData } from '../../../../tests/harness/shown_data.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { readUserBirthday, storedBirthday } from '../../../calendar_core/lunar/user_birthday.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../../events/model/event_reminder.ts';
import { TodoItem } from '../../../events/model/todo_item.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { Note } from '../../../notes/store/note.ts';
import { noteManagerKey } from '../../../notes/store/note_manager.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { notificationManagerKey } from '../../../reminders/plan/notification_manager.ts';
import { todoAccountStoreKey } from '../../../todos/store/todo_account_store.ts';
import { TodoList } from '../../../todos/store/todo_list.ts';
import { accountDataKey } from './account_data.ts';
import { RestingRecords } from './resting_records.ts';

const anna = ['anna@example.com', 'secret'] as const;
const ben = ['ben@example.com', 'secret'] as const;

const cloud = newDevices(anna, ben);

const titlesOn = ({ todos }: CloudDevice) => todos.todos.map(({ title }) => title).sort();
const addTodo = ({ todos }: CloudDevice, title: string) => todos.addTodo(new TodoItem({ id: title, title }));

/** A device of Anna's, on which one todo was changed and one was made since the cloud has heard of it. */
async function startWithUnsent(): Promise<CloudDevice> {
  const device = await cloud.start();
  await device.signIn(...anna);
  await addTodo(device, 'rent');
  await addTodo(device, 'flowers');
  await device.services
    .get(todoAccountStoreKey)
    .addList(new TodoList({ id: 'home', name: 'home', color: 1 }));
  // Divides the data: "flowers", the list and the first title of "rent" are sent, while "rent
  // paid" and "new" come later and wait.
  await device.settle();
  await device.todos.updateTodo('rent', todo => todo.copyWith({ title: 'rent paid' }));
  await device.todos.addTodo(new TodoItem({ id: 'new', title: 'new', listId: 'home' }));
  return device;
}

/** Which of these texts stand anywhere in the databases, also where nothing is stored any more. */
async function legibleIn(folder: string, texts: readonly string[]): Promise<readonly string[]> {
  // The pattern is not tied to the end of the name, so files that SQLite keeps beside a database,
  // such as a -wal file, are searched too.
  const files = (await readdir(folder)).filter(name => /\.db/.test(name));
  const contents = await Promise.all(files.map(name => readFile(join(folder, name))));
  // Searches the raw bytes: text of a deleted row that is still in a free page is found, though no
  // query would return it.
  return texts.filter(text => contents.some(content => content.includes(text)));
}

test('all that the cloud has leaves with the account, of whatever kind, and returns with it', async () => {
  const device = await cloud.start({ prepare: keepEveryKindOfData });
  device.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  // Lists type, title and remote id of each record, leaving out kinds that the sync engine does
  // not know.
  const records = () =>
    device.queue.allKinds.flatMap(kind =>
      device.engine.kindOf(kind.entityType)
        ? [...kind.records()].map(record => [kind.entityType, kind.titleOf(record), kind.remoteIdOf(record)])
        : [],
    );
  await device.signIn(...anna);
  await device.settle();
  const before = records().sort();
  expect(await device.users.signOut()).toBe(true);
  expect(records().filter(([type, , remoteId]) => type !== 'event' && remoteId)).toEqual([]);
  // The event of an outside calendar stays.
  expect(device.services.get(eventManagerKey).events.map(({ id }) => id)).toEqual(['standup']);
  expect(await device.queue.database.database.query('SELECT key FROM sync_meta')).toEqual([]);
  const left = records().map(([, title]) => String(title));
  // Leaves out what would give false alarms: records without a remote id, titles that a remaining
  // record still bears, and titles of up to three characters, which may stand in a file by chance.
  // "abc" is skipped, "abcd" is searched for.
  const gone = before
    .filter(([, , remoteId]) => remoteId)
    .map(([, title]) => String(title))
    .filter(title => title.length > 3 && !left.includes(title));
  expect(await legibleIn(device.device.dataFolder, gone)).toEqual([]);
  await device.signIn(...anna);
  await device.settle();
  // The remote ids are compared as well, so a record that came back as a new one in the cloud
  // would fail here.
  expect(records().sort()).toEqual(before);
});

test.each<[string, (device: CloudDevice) => unknown]>([
  ['has signed out', device => device.users.signOut()],
  ['had a session that ended', device => device.users.markSessionExpired()],
])('what was not sent of who %s rests unseen, and is theirs when they return', async (_, leave) => {
  const device = await startWithUnsent();
  await leave(device);
  expect(await device.signIn(...ben)).toMatchObject({ ok: true });
  // An empty queue matters as much as empty lists: an entry of Anna's left waiting could be sent
  // under Ben's account.
  expect([titlesOn(device), device.queue.waiting]).toEqual([[], []]);
  await addTodo(device, 'of ben');
  await device.settle();
  // Anna signs in while Ben is still signed in, so this also covers a change of accounts without a
  // sign-out.
  await device.signIn(...anna);
  await device.settle();
  for (const [[email, password], titles] of [
    [anna, ['flowers', 'new', 'rent paid']],
    [ben, ['of ben']],
  ] as const) {
    const other = await cloud.start();
    await other.signIn(email, password);
    await other.settle();
    expect(titlesOn(other)).toEqual(titles);
  }
  expect(titlesOn(device)).toEqual(['flowers', 'new', 'rent paid']);
  expect(device.services.get(todoAccountStoreKey).findTodoList('home')?.name).toBe('home');
});

test('of whatever kind it is: the next account finds nothing of it, and its owner all as it was', async () => {
  const device = await cloud.start({ prepare: keepEveryKindOfData });
  const words = ['体检', '钢琴课', '妈妈', '旅行', '客户', '洗窗帘', '家务', '加急', '红烧肉', '菜谱'];
  const others = ['体重', '身体', '健康', '秋季学期', '高等数学', '三班倒', '还没写完'];
  // A todo that was put off rings no more, and a deleted tracker is forgotten.
  const shown = () =>
    shownData(device.services).replace(/^(打电话 snoozed|戒烟.*|todoView.*|lastTodoTagIds.*)\n/gm, '');
  // Records may come back in another order, so the lines are compared sorted.
  const sorted = (text: string) => text.split('\n').sort();
  await device.signIn(...anna);
  const own = shown();
  // Makes sure that every word is in sight beforehand; otherwise its absence later would prove
  // nothing.
  expect([...words, ...others].filter(word => !own.includes(word))).toEqual([]);
  await device.users.signOut();
  await device.signIn(...ben);
  // After the restart the stores hold what was stored, not what was still in memory.
  await device.kill();
  const left = shown();
  expect([...words, ...others].filter(word => left.includes(word))).toEqual([]);
  await device.signIn(...anna);
  expect(sorted(shown())).toEqual(sorted(own));
});

test('what an earlier version has left in sight after a sign-out rests, too', async () => {
  const device = await startWithUnsent();
  // AccountMarks.read takes the mere presence of this key as isLeaving, so the value "x" need not
  // be a number.
  const mark = "REPLACE INTO sync_meta (key, value) VALUES ('retained_account_addresses_v1', 'x')";
  await device.queue.database.database.execute(mark);
  // Clears the stored user as well: the next start finds records in the stores and nobody signed
  // in.
  await device.kill(({ preferences }) => preferences.write({ auth_user_info: null }));
  expect(titlesOn(device)).toEqual([]);
  await device.signIn(...anna);
  await device.settle();
  expect(titlesOn(device)).toEqual(['flowers', 'new', 'rent paid']);
});

test('what comes back is merged with the work of other devices, though the app is killed meanwhile', async () => {
  const [device, phone] = [await startWithUnsent(), await cloud.start()];
  await device.users.signOut();
  await phone.signIn(...anna);
  await phone.settle();
  const { id = '' } = phone.todos.todos.find(({ title }) => title === 'rent') ?? {};
  await phone.todos.updateTodo(id, todo => todo.copyWith({ location: 'bank' }));
  await phone.settle();
  // Replaces takeIn with a promise that never settles, so the sign-in stops exactly there, and its
  // call tells the test that this point is reached.
  const recordsAreBack = new Promise<void>(resolve => {
    vi.spyOn(device.queue, 'takeIn').mockImplementation(() => new Promise(() => resolve()));
  });
  // Not awaited, since this sign-in cannot end.
  void device.signIn(...anna);
  await recordsAreBack;
  await device.kill();
  await device.signIn(...anna);
  await device.settle();
  // The title comes from this device and the location from the phone: neither change may overwrite
  // the other.
  expect(device.todos.todos.find(({ title }) => title === 'rent paid')?.location).toBe('bank');
});

test('what is made after a sign-out belongs to nobody, also when its end could not be noted', async () => {
  const device = await startWithUnsent();
  vi.spyOn(console, 'error').mockReturnValue();
  const { marks } = device.services.get(accountDataKey);
  vi.spyOn(marks, 'end').mockRejectedValueOnce(new SqlError('full', 'ENOSPC'));
  expect(await device.users.signOut()).toBe(true);
  await addTodo(device, 'of nobody');
  await device.kill();
  expect(titlesOn(device)).toEqual(['of nobody']);
});

test('what this version cannot use rests on, and keeps nobody out', async () => {
  const device = await startWithUnsent();
  // Read before the sign-out, after which there is no current user.
  const { id: userId = 0 } = device.users.currentUser ?? {};
  await device.users.signOut();
  const resting = new RestingRecords(device.device.databases);
  // One record is of a kind that is not in use here, the other is broken JSON.
  const unusable = [
    { kind: 'recipe', id: '1', record: '{}', entry: '{"entityType":"recipe"}' },
    { kind: 'todo', id: '2', record: '{', entry: null },
  ];
  // Put adds to what rests already, so usable and unusable records lie side by side.
  await resting.put(userId, unusable);
  vi.spyOn(console, 'error').mockReturnValue();
  expect(await device.signIn(...anna)).toMatchObject({ ok: true });
  // "flowers" is missing because the cloud has it and no settle has fetched it yet.
  expect(titlesOn(device)).toEqual(['new', 'rent paid']);
  // What was taken back no longer rests, and the unusable records are kept unchanged and in their
  // order.
  expect(await resting.read(userId)).toEqual(unusable);
});

test('a deletion that was not sent is, when the account returns, though nothing else is left of its calendar', async () => {
  const [device, other] = [await cloud.start(), await cloud.start()];
  const eventsOn = ({ services }: CloudDevice) => services.get(eventManagerKey);
  const travel = new CalendarCategory({ id: 'travel', name: 'travel', accountId: 'default_account' });
  await device.services.get(calendarAccountManagerKey).addCategory(travel);
  await device.signIn(...anna);
  await eventsOn(device).addEvent(new CalendarEvent({ id: 'trip', title: 'trip', categoryId: 'travel' }));
  await device.settle();
  // No settle follows before the sign-out, so the cloud still has the event, and only the resting
  // deletion can remove it.
  await eventsOn(device).deleteEvent('trip');
  await device.users.signOut();
  await device.kill();
  await device.signIn(...anna);
  await device.settle();
  await other.signIn(...anna);
  await other.settle();
  expect([device, other].flatMap(one => eventsOn(one).events)).toEqual([]);
  // The deletion must take the event alone: its calendar is still there on the other device.
  expect(other.services.get(calendarAccountManagerKey).findCalendarCategory('travel')).not.toBeNull();
});

test('nothing of an account that has left reminds', async () => {
  const device = await startWithUnsent();
  const trigger = ReminderTrigger.relative('beforeStart', 0);
  const start = device.device.clock.today.addDays(2);
  for (const id of ['flowers', 'new']) {
    const reminders = [new EventReminder({ trigger })];
    const remind = (todo: TodoItem) => todo.copyWith({ start, end: start, reminders });
    // The reminder of "flowers" is set with sync off, that of "new" with sync on, so only the
    // latter is expected back at the end.
    await device.todos.updateTodo(id, remind, { sync: id === 'new' });
  }
  // Gives undefined if there is no plan, so comparing with an empty list asks for a stored plan
  // without reminders.
  const planned = async () => (await device.device.reminders.readPlan())?.reminders.map(({ title }) => title);
  await device.services.get(notificationManagerKey).rebuildLocalReminders();
  expect(await planned()).toHaveLength(2);
  // The spy only records; the plan is still replaced.
  const replace = vi.spyOn(device.device.reminders, 'replacePlan');
  await device.users.signOut();
  // The plan is empty before all is gone: the app may end in between.
  expect(replace.mock.calls[0]?.[0].reminders).toEqual([]);
  await device.kill();
  await device.services.get(notificationManagerKey).rebuildLocalReminders();
  expect(await planned()).toEqual([]);
  await device.signIn(...anna);
  await device.services.get(notificationManagerKey).rebuildLocalReminders();
  expect(await planned()).toEqual(['new']);
});

test('the last words in an open note are stored first, and come back', async () => {
  const device = await cloud.start();
  const notes = device.services.get(noteManagerKey);
  await device.signIn(...anna);
  const { id } = await notes.createNote(new Note({ content: '<p>milk</p>' }));
  // Sent and not changed afterwards, so it is not among the notes expected right after the return.
  await notes.createNote(new Note({ content: '<p>bread</p>' }));
  await device.settle();
  const write = (note: Note) => note.copyWith({ content: '<p>milk and eggs</p>' });
  const flush = async () => void (await notes.saveNote(id, write));
  // Stands for an editor with unsaved words. If the sign-out did not flush it first, the cloud's
  // "milk" would look up to date and nothing would rest.
  notes.editors.register({ noteId: id, isModified: true, flush });
  await device.users.signOut();
  expect(notes.notes).toEqual([]);
  await device.signIn(...anna);
  expect(notes.notes.map(({ content }) => content)).toEqual(['<p>milk and eggs</p>']);
});

test('a birthday that was set without the service is sent when the account returns', async () => {
  const device = await cloud.start();
  await device.signIn(...anna);
  const birthday = { year: 1990, month: 4, day: 5, isLunar: false, isLeapMonth: false };
  // Goes straight to the preferences, past the user service, so the cloud has not heard of it.
  await device.device.preferences.write(storedBirthday(birthday));
  await device.users.signOut();
  await device.signIn(...anna);
  // Fetches the user anew, so that the birthday checked next is the one the service has.
  await device.users.refreshUserInfo();
  expect(device.users.userSettings?.birthday).toBe('1990-04-05');
  await device.users.signOut();
  expect(readUserBirthday(device.device.preferences)).toBeNull();
});

test('a deletion of the account that fails here is still one when the user tries again, or after a restart', async () => {
  // Neither way says again that the account was deleted. AccountMarks.begin leaves an earlier mark
  // of deletion in place when isDeleted is false, so a second sign-out does not undo it.
  for (const tryAgain of [
    async (device: CloudDevice) => expect(await device.users.signOut()).toBe(true),
    (device: CloudDevice) => device.kill(),
  ]) {
    const device = await startWithUnsent();
    const todos = device.queue.kindOf('todo');
    vi.spyOn(console, 'error').mockReturnValue();
    const removal = vi.spyOn(device.todos, 'change').mockRejectedValueOnce(new SqlError('full', 'ENOSPC'));
    expect(todos && (await device.users.signOut({ isDeleted: true }))).toBe(false);
    expect(device.users.signOutError.value).toContain('清理待办失败：存储空间不足');
    removal.mockRestore();
    await tryAgain(device);
    expect(titlesOn(device)).toEqual([]);
    expect(await device.signIn(...ben)).toMatchObject({ ok: true });
    await device.users.signOut({ isDeleted: true });
  }
});

test('what waits for outside calendars keeps nobody out, and is sent whoever is signed in', async () => {
  const device = await cloud.start({ prepare: keepEveryKindOfData });
  const events = device.services.get(eventManagerKey);
  const calendars = device.services.get(calendarAccountManagerKey);
  device.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  // Makes the calendars of this account writable, so that an event of the user's can wait to be
  // sent there.
  await calendars.updateAccount('nas', account =>
    account.copyWith({ calendars: account.calendars.map(one => one.copyWith({ isWritable: true })) }),
  );
  await device.signIn(...anna);
  await device.settle();
  await events.addEvent(new CalendarEvent({ id: 'team lunch', title: 'team lunch', categoryId: 'team' }));
  await device.users.signOut();
  expect(await device.signIn(...ben)).toMatchObject({ ok: true });
  // Unlike entries for the cloud, this one stays in the queue while the accounts change.
  expect(device.queue.isWaiting('event', 'team lunch')).toBe(true);
});
