import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import type { SourceReminder } from '../plan/reminder_source.ts';
import { ReminderSounds } from '../sounds/reminder_sounds.ts';
import { PushedReminders } from './pushed_reminders.ts';
import { PushedSound } from './pushed_sound.ts';

const minute = 60_000;

test.each<[string, JsonObject]>([
  ['by its id', { client_id: 'milk' }],
  [
    'by the id of the service, deep in the message',
    { extras: '{"data":{"task_client_id":"source:2:7","todo_id":"milk"}}' },
  ],
  ['by its id where the other one is none', { data: { task_client_id: 'source:9:7', client_id: 'milk' } }],
])('what is pushed rings once, and what comes later still rings: %s', async (_, message) => {
  await using device = await createTestDevice();
  const now = device.clock.instant;
  const item = { clientId: 'milk', type: 'todo', remoteId: '7' } as RemindedItem;
  const upcoming = [1, 10].map((minutes): SourceReminder => {
    const id = `in ${minutes} minutes`;
    const time = now + minutes * minute;
    return { id, time, reading: null, title: id, body: '', payload: 'milk', isContinuous: false, item };
  });
  const reminders = upcoming.map(({ item: _item, ...reminder }) => reminder);
  await device.reminders.replacePlan({ revision: 1, reminders, sound: null, isAlarm: false });
  const asked: string[] = [];
  const pushed = new PushedReminders({
    device,
    notifications: { upcoming, ownerId: ({ payload }) => payload },
    openItemById: async id => asked.push(id) > 0,
  });
  await pushed.take(message, true);
  expect(asked).toEqual(['milk']);
  device.clock.advance(11 * minute);
  await expect.poll(() => device.ringer.rung.map(({ reminder }) => reminder.id)).toEqual(['in 10 minutes']);
});

test('the service hears of the sound once, and again after a failure', async () => {
  await using device = await createTestDevice();
  const { clock } = device;
  const settings = new AppSettings(device.preferences, clock);
  const heard: unknown[] = [];
  let isOut = true;
  const users = signedInUsers({
    answer(request, { sound }) {
      if (!request.endsWith('/reminders/sound')) return {};
      heard.push(sound);
      return isOut ? null : {};
    },
  });
  const registrationId = new ValueNotifier('');
  const sounds = new ReminderSounds(settings, device.files);
  const sound = new PushedSound({ clock, users, settings, sounds, push: { registrationId } });
  sound.start();
  registrationId.value = 'https://push.example/secret';
  await sound.requestReminderSoundSync();
  isOut = false;
  clock.advance(2 * minute);
  await sound.requestReminderSoundSync();
  const failed = heard.splice(0);
  expect(new Set(failed)).toEqual(new Set(['default']));
  settings.change({ reminderSound: 'none' });
  await sound.requestReminderSoundSync();
  expect(heard).toEqual(['']);
});
