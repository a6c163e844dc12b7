/*
 * Leads one ReminderSounds through changes of settings and files, and checks the planned sound
 * together with the fallback flag. The steps build on each other, so their order matters.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ReminderSounds } from './reminder_sounds.ts';

test('a sound of the user’s own that cannot be played gives way to the default tone', async () => {
  // Every fallback logs a warning, which would fill the output here.
  vi.spyOn(console, 'warn').mockReturnValue();
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const sounds = new ReminderSounds(settings, device.files);
  const prepare = async () => [await sounds.prepareReminderSound(), sounds.soundFallback.value];
  expect(await prepare()).toEqual(['default', false]);

  settings.change({ reminderSound: 'custom', reminderCustomFile: 'bell.wav' });
  expect(await prepare()).toEqual(['default', true]);
  await device.files.write('support', 'Sounds/bell.wav', readFileSync('assets/sounds/reminder/clear.wav'));
  expect(await prepare()).toEqual(['bell.wav', false]);
  // The file was remembered as playable one step before. Its loss must still be noticed, through
  // the listing of the folder.
  await device.files.remove('support', 'Sounds/bell.wav');
  expect(await prepare()).toEqual(['default', true]);
  // The slashes fail the pattern for file names, so this is refused before any file is read.
  settings.change({ reminderCustomFile: '../Sounds/bell.wav' });
  expect(await prepare()).toEqual(['default', true]);
  settings.change({ reminderSound: 'none' });
  expect(await prepare()).toEqual([null, false]);
});
