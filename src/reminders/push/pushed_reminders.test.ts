/*
 * Presses pushes on a test device through PushedReminders, and has PushRegistration tell a
 * scripted service where that device is reached. The first part plans reminders, opens a message
 * and lets the clock run on, so that what has rung and what is still told show which reminders
 * were silenced. The second part records the sounds that are posted in a list that is emptied at
 * each look, so an expectation covers only what was sent since the look before.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { pushedUserKey } from '../../platform/pushed_reminder.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import type { SourceReminder } from '../plan/reminder_source.ts';
import { ReminderSounds } from '../sounds/reminder_sounds.ts';
import { PushRegistration } from './push_registration.ts';
import { PushedReminders } from './pushed_reminders.ts';

const minute = 60_000;

// Each message leads to milk in its own way: by the plain id, by a source id inside a JSON string,
// or by the plain id again where source:9:7 is passed over, as only the kinds 1 and 2 are
// accepted.
test.each<[string, JsonObject]>([
  ['by its id', { client_id: 'milk' }],
  [
    'by the id of the service, deep in the message',
    { extras: '{"data":{"task_client_id":"source:2:7","todo_id":"milk"}}' },
  ],
  ['by its id where the other one is none', { data: { task_client_id: 'source:9:7', client_id: 'milk' } }],
  ['a while later', { client_id: 'milk', trigger_time: 1 }],
])('what is pressed opens and rings once, and what comes later still rings: %s', async (_, message) => {
  await using device = await createTestDevice();
  const now = device.clock.instant;
  // Bread shares the minute of the first milk, and milk comes again two minutes later: silencing
  // by time alone or by item alone would take one too many.
  const upcoming = (
    [
      ['milk', 1],
      ['bread', 1],
      ['milk', 3],
    ] as const
  ).map(([payload, minutes]): SourceReminder => {
    const id = `${payload} in ${minutes} minutes`;
    const time = now + minutes * minute;
    const item = {
      clientId: payload,
      type: 'todo',
      remoteId: payload === 'milk' ? '7' : '8',
    } as RemindedItem;
    return { id, time, reading: null, title: id, body: '', payload, isContinuous: false, item };
  });
  // The device gets its plan without the item, so a reminder that was already told can only be
  // matched by its payload or owner id.
  const reminders = upcoming.map(({ item: _item, ...reminder }) => reminder);
  await device.reminders.replacePlan({ revision: 1, reminders, sound: null, isAlarm: false });
  const asked: string[] = [];
  const pushed = new PushedReminders({
    device,
    notifications: { upcoming, ownerId: ({ payload }) => payload },
    close: ids => void device.reminders.settle(ids),
    openItem: async id => void asked.push(id),
  });
  const isLater = 'trigger_time' in message;
  if (isLater) device.clock.advance(2 * minute);
  // The later press comes at two minutes, when the milk of minute one and that of minute three are
  // both 60,000 ms away and would both count as near. The trigger_time of minute one leaves the
  // third minute out.
  pushed.open(isLater ? { ...message, trigger_time: now + minute } : message);
  // The item is asked for before open returns, so there is nothing to wait for.
  expect(asked).toEqual(['milk']);
  device.clock.advance(4 * minute);
  const rung = device.ringer.rung.map(({ reminder }) => reminder.id);
  const others = ['bread in 1 minutes', 'milk in 3 minutes'];
  // A late press cannot take back the first ring, so that milk stays among the rung; it is gone
  // from the told ones in either case.
  expect(rung).toEqual(isLater ? ['milk in 1 minutes', ...others] : others);
  expect(device.reminders.told.value.map(({ reminder }) => reminder.id)).toEqual(others);
});

describe('the service knows where this phone is reached', () => {
  const address = 'https://push.example/secret';

  async function open() {
    const device = await createTestDevice();
    // The device has to outlive this function, so its disposal waits for the end of the test.
    onTestFinished(() => device.dispose());
    const { clock, preferences } = device;
    const settings = new AppSettings(preferences, clock);
    const heard: unknown[] = [];
    const network = { isOut: false };
    const users = signedInUsers({
      // Only posts of the sound are recorded. Each answer carries a key, because the registration
      // asks for one before it subscribes.
      answer(request, { registration_id: id, sound }) {
        if (network.isOut) return null;
        if (request.endsWith('/reminders/sound')) heard.push([id, sound]);
        return { key: 'key' };
      },
    });
    const losses = new ChangeNotifier();
    const push = { subscribe: vi.fn(async () => address), unsubscribe: vi.fn(async () => {}) };
    const registration = new PushRegistration({
      clock,
      preferences,
      settings,
      users,
      push,
      sounds: new ReminderSounds(settings, device.files),
      permissionChanges: new ChangeNotifier(),
      losses,
    });
    // Its own sync is queued behind those that a change has just set off, so their posts are in
    // the list too when it is emptied.
    const heardNow = async () => {
      await registration.requestReminderSoundSync();
      return heard.splice(0);
    };
    return { clock, preferences, settings, users, network, push, registration, losses, heardNow };
  }

  test('once, with the sound, and again after a failure or a loss', async () => {
    const { clock, settings, network, registration, losses, heardNow } = await open();
    network.isOut = true;
    registration.start();
    expect(await heardNow()).toEqual([]);
    network.isOut = false;
    // This is just the delay of a retry. The retry and the sync of heardNow make two runs, but the
    // second finds the same content already told, so one post is heard.
    clock.advance(2 * minute);
    expect(await heardNow()).toEqual([[address, 'default']]);
    expect(await heardNow()).toEqual([]);
    settings.change({ reminderSound: 'none' });
    expect(await heardNow()).toEqual([[address, '']]);
    // A loss clears the key and what was told, so even an unchanged address and sound are posted
    // again.
    losses.notify();
    expect(await heardNow()).toEqual([[address, '']]);
  });

  test('until it is switched off here or the account leaves, also without a network', async () => {
    const { preferences, settings, users, network, push, registration, heardNow } = await open();
    const user = () => preferences.getNumber(pushedUserKey);
    await heardNow();
    expect(user()).toBe(users.currentUser?.id);
    settings.change({ enableAppNotifications: false });
    await heardNow();
    // With notices switched off nobody listens any more: the stored user is cleared and the
    // subscription ended. What was told is forgotten as well, which is why the same address is
    // posted again below.
    expect([user(), push.unsubscribe.mock.calls.length]).toEqual([null, 1]);
    settings.change({ enableAppNotifications: true });
    expect(await heardNow()).toEqual([[address, 'default']]);

    network.isOut = true;
    registration.start();
    await users.signOut();
    await registration.requestReminderSoundSync();
    // Several runs may follow the signing out, but once the stored user is null they return early,
    // so unsubscribe is called just once more.
    expect([user(), push.unsubscribe.mock.calls.length]).toEqual([null, 2]);
  });
});
