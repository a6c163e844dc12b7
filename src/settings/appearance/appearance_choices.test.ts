/*
 * Checks on AppSettings over a test device how colour, mode and image theme change one another,
 * which usage events that records, and how a stored size finds its step.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { Services } from '../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { ImageTheme } from '../../ui_common/look/pictures/image_themes.ts';
import {
  chooseColorPreset,
  chooseImageTheme,
  chooseThemeMode,
  nearestOptionIndex,
} from './appearance_choices.ts';

test('an image theme brings its colours and its mode, and either of them chosen by hand ends it', async () => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const record = vi.fn();
  const services = new Services().provide(appSettingsKey, settings).provide(usageEventsKey, { record });
  const stored = () => [settings.imageThemeKey, settings.colorPresetKey, settings.themeMode];
  const chooseImage = (key: string) => {
    const theme = ImageTheme.byKey(key);
    if (theme) chooseImageTheme(services, theme);
  };

  chooseImage('deep_ocean_blue');
  expect(stored()).toEqual(['deep_ocean_blue', 'teal', 'dark']);
  // The mode is dark already, yet choosing it by hand still ends the image theme. The colour that
  // the theme brought stays.
  chooseThemeMode(services, 'dark');
  expect(stored()).toEqual(['none', 'teal', 'dark']);
  chooseImage('sakura_letter');
  expect(stored()).toEqual(['sakura_letter', 'rose', 'light']);
  chooseColorPreset(services, 'rose');
  expect(stored()).toEqual(['none', 'rose', 'light']);
  // Four choices were made but three events are expected, as chooseColorPreset records none.
  expect(record.mock.calls).toEqual([
    ['change_theme', { mode: 'image', theme: 'deep_ocean_blue' }],
    ['change_theme', { mode: 'dark' }],
    ['change_theme', { mode: 'image', theme: 'sakura_letter' }],
  ]);
});

// 15 is as near to 14 as to 16 and takes the first of them, step 1. NaN makes all distances NaN,
// which indexOf does not find, so the answer is 2.
test.each([
  [15, 1],
  [17, 2],
  [100, 4],
  [Number.NaN, 2],
])('a stored size of %f is shown on step %i', (size, step) => {
  expect(nearestOptionIndex([12, 14, 16, 18, 20], size)).toBe(step);
});
