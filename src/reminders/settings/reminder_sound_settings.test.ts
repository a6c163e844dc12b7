/*
 * These tests run the state behind the sound settings without drawing a view. The services are
 * those of a test device, but the player is a fake that writes down what is played and when it is
 * stopped. The order of that list shows whether previews overlap. Imports and the trial reminder
 * are checked through toasts, stored files, the plan and what the device rang.
 */
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SoundSource } from '../../app_state/sounds.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { reminderSoundsKey } from '../sounds/reminder_sounds.ts';
import { ReminderSoundSettingsState } from './reminder_sound_settings.ts';
import { soundTestKey } from './sound_test.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

async function openPanel(device: TestDevice) {
  const services = await startServices(device);
  const heard: string[] = [];
  const player = {
    prepare: vi.fn(async () => true),
    play(sound: SoundSource) {
      // Keeps the bare file name: a source ending in `gentle.wav` is noted as 'gentle'. One that
      // does not end in a file name is noted as 'own'.
      heard.push(/(\w+)\.\w+$/.exec(String(sound))?.[1] ?? 'own');
      // Stopping is noted too, so a sound that is cut off leaves 'silence' before the next name.
      return () => heard.push('silence');
    },
  };
  const settings = services.get(appSettingsKey);
  const toasts = services.get(toastCenterKey);
  const panel = new ReminderSoundSettingsState({
    device,
    settings,
    player,
    toasts,
    notifications: services.get(notificationManagerKey),
    reminderSounds: services.get(reminderSoundsKey),
    soundTest: services.get(soundTestKey),
    moments: services.get(appMomentsKey),
  });
  // There is no view to redraw, so the callback does nothing.
  panel.attach(() => {});
  return { panel, settings, player, heard, toast: () => toasts.toast.value?.text };
}

test('each choice is heard, counts and is named', async () => {
  await using device = await createTestDevice();
  const { panel, settings, player, heard, toast } = await openPanel(device);
  // Two choices in a row: the first preview is number 1, the second makes it 2 before the first
  // has its sound. The first then finds itself overtaken, and 'urgent' is not heard.
  panel.selectSoundOption('ringtone', 'urgent');
  panel.selectSoundOption('ringtone', 'gentle');
  await vi.waitFor(() => expect(heard).toEqual(['gentle']));
  await vi.waitFor(async () => expect((await device.reminders.readPlan())?.sound).toBe('gentle'));
  panel.selectSoundOption('completion', 'click');
  // The 'silence' comes from the ringtone, which is stopped before the completion sound plays.
  // Both kinds share one preview.
  await vi.waitFor(() => expect(heard).toEqual(['gentle', 'silence', 'click']));
  expect([panel.ringtoneLabel, panel.completionLabel]).toEqual(['轻柔', '点击']);

  panel.selectSoundOption('completion', 'none');
  expect([panel.completionLabel, settings.todoCompletionSoundEnabled]).toEqual(['无', false]);
  // From here on the player cannot prepare a sound, so the next choice ends in a toast instead of
  // a sound.
  player.prepare.mockResolvedValue(false);
  panel.selectSoundOption('completion', 'ding');
  await vi.waitFor(() => expect(toast()).toBe('无法试听铃声，请重试'));
  // The last 'silence' is the click, stopped when 'none' was chosen. 'ding' adds nothing: it was
  // not played, and there was no sound left to stop.
  expect(heard).toEqual(['gentle', 'silence', 'click', 'silence']);
});

test('a sound of the user’s own rings when it can be played', async () => {
  await using device = await createTestDevice();
  const { panel, heard, toast } = await openPanel(device);
  const pick = async (name: string, bytes: Uint8Array) => {
    device.userFiles.picked = [{ name, type: 'audio/wav', bytes }];
    // The second call comes while the first is busy and returns at once. That is why a single file
    // is expected in the folder below.
    await Promise.all([panel.run('import'), panel.run('import')]);
    return [toast(), panel.ringtoneLabel, panel.busy];
  };
  // 8 * 1024 * 1024 + 1 is 8,388,609 bytes, one more than allowed. The label keeps its default and
  // `busy` is false again after the failure.
  expect(await pick('大.wav', new Uint8Array(8 * 1024 * 1024 + 1))).toEqual([
    '文件不能超过 8 MB',
    '默认',
    false,
  ]);
  const tone = readFileSync('assets/sounds/reminder/clear.wav');
  expect((await pick('铃声.wav', tone))[1]).toBe('铃声.wav');
  expect(await device.files.list('support', 'Sounds')).toHaveLength(1);
  const plan = await device.reminders.readPlan();
  // The plan names the stored file, with 36 letters, digits, underscores or hyphens before the
  // ending, not the name the user's file had.
  expect(plan?.sound).toMatch(/^[\w-]{36}\.wav$/);

  panel.selectSoundOption('ringtone', 'custom');
  // One entry in all: the import itself played nothing.
  await vi.waitFor(() => expect(heard).toHaveLength(1));
});

test('a reminder rings for trial after 10 seconds, unless all are switched off', async () => {
  await using device = await createTestDevice();
  const { panel, settings, toast } = await openPanel(device);
  // With notifications off, the trial ends at the warning before anything is planned.
  settings.change({ enableAppNotifications: false });
  await panel.run('test');
  expect(toast()).toBe('请先开启应用通知');
  settings.change({ enableAppNotifications: true });
  await panel.run('test');
  expect(toast()).toBe('将在 10 秒后提醒你');
  // The clock counts in milliseconds here, so this is just the 10 seconds the toast speaks of.
  device.clock.advance(10_000);
  expect(device.ringer.rung.map(({ reminder }) => reminder.title)).toEqual(['提醒声音测试']);
});
