/*
 * Breaks off a sign-out in round after round, by a kill or a failure, and checks that it leaves no
 * half-way state. Each loop hands the device a wait that grows by one, and ends with the first
 * round that the break no longer reaches. Every round signs in again where needed and compares the
 * titles, so a record lost in one round shows in the next. The device and its service are new for
 * each test, but live through all rounds of it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../../tests/harness/cloud_device.ts';
import { TestService } from '../../../../tests/servers/test_service.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { TodoItem } from '../../../events/model/todo_item.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';

const anna = ['anna@example.com', 'secret'] as const;

let service: TestService;
let device: CloudDevice;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  service = await TestService.start();
  await service.signUp(...anna);
  device = await CloudDevice.start(service);
  await device.signIn(...anna);
  await device.todos.addTodo(new TodoItem({ id: 'rent', title: 'rent' }));
  await addEvent('meeting');
  await addEvent('trip');
});
afterEach(async () => {
  await device[Symbol.asyncDispose]();
  await service[Symbol.asyncDispose]();
});

/**
 * Looked up at each call, as beforeEach puts another device in place for every test.
 */
const users = () => device.users;
const events = () => device.services.get(eventManagerKey);
const titles = () => [...device.todos.todos, ...events().events].map(({ title }) => title).sort();
const addEvent = (title: string) =>
  events().addEvent(new CalendarEvent({ id: title, title, categoryId: 'default_category_work' }));

/** What is noted of an account. */
async function marks(): Promise<readonly unknown[]> {
  // Reads the whole table, so a leftover position of the cloud fails the checks as a leftover mark
  // does.
  const rows = await device.queue.database.database.query('SELECT key FROM sync_meta');
  return rows.map(({ key }) => key);
}

// The app starts some twenty times in each test.
const timeout = 240_000;

test('whenever the app is killed during a sign-out, the next start ends it', { timeout }, async () => {
  let isDead = true;
  for (let wait = 0; isDead; wait++) {
    await device.signIn(...anna);
    await device.settle();
    expect(titles()).toEqual(['meeting', 'rent', 'trip']);
    isDead = await device.killDuring(() => users().signOut(), wait);
    // When the app was killed before anything of the sign-out was stored, that had not begun.
    if (wait > 0) expect([users().currentUser, titles(), await marks()]).toEqual([null, [], []]);
  }
});

test('what was not sent is there when the account returns, whenever the app was killed', {
  timeout,
}, async () => {
  let isDead = true;
  let unsent = ['meeting', 'trip'];
  for (let wait = 0; isDead; wait++) {
    await device.signIn(...anna);
    await device.settle();
    expect(titles()).toEqual([...unsent, 'rent'].sort());
    // One event is renamed, one added and one deleted, so there are two again: after round 0 the
    // next round expects "changed 0", "new 0" and "rent".
    const [changed = '', deleted = ''] = events().events.map(({ id }) => id);
    unsent = [`changed ${wait}`, `new ${wait}`];
    await events().saveEvent(changed, event => event.copyWith({ title: `changed ${wait}` }));
    await addEvent(`new ${wait}`);
    await events().deleteEvent(deleted);
    isDead = await device.killDuring(() => users().signOut(), wait);
    if (wait > 0) expect([users().currentUser, titles(), await marks()]).toEqual([null, [], []]);
  }
});

test('whatever fails, nobody is signed in any more, or the session goes on with all data', {
  timeout,
}, async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // True means signed out, false that the session goes on, and null ends the loop; false here only
  // lets it begin.
  let isOut: boolean | null = false;
  let rent = 'rent';
  for (let wait = 0; isOut !== null; wait++) {
    if (!users().currentUser) await device.signIn(...anna);
    await device.settle();
    expect(titles()).toEqual(['meeting', rent, 'trip']);
    rent = `rent ${wait}`;
    await device.todos.updateTodo('rent', todo => todo.copyWith({ title: rent }));
    isOut = await device.failDuring(() => users().signOut(), wait);
    const isSignedIn = isOut === false;
    // In the last round isOut is null, which counts as signed out: no error may be shown then.
    const why = isSignedIn ? expect.stringMatching(/^退出账号未完成：.*存储空间不足/) : null;
    expect([users().isSignedIn, users().signOutError.value]).toEqual([isSignedIn, why]);
    // What the user was told must also hold after a restart.
    await device.kill();
    expect(users().isSignedIn).toBe(isSignedIn);
    if (!isSignedIn) expect([titles(), await marks()]).toEqual([[], []]);
  }
});
