/*
 * Checks that choosing a theme rewrites theme and opacity together and keeps the other fields.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { chooseWidgetTheme } from './widget_appearance.ts';

test('a theme brings its opacity, whatever was chosen by hand before, and leaves the rest', async () => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  // The 0.3 fits neither theme, so a value left over from before would show in both checks: frost
  // must give 0.75, light 1.
  settings.change({ widgetAppearance: { theme: 'mint', opacity: 0.3, showOtherMonth: true } });
  chooseWidgetTheme(settings, 'frost');
  expect(settings.widgetAppearance).toEqual({ theme: 'frost', opacity: 0.75, showOtherMonth: true });
  chooseWidgetTheme(settings, 'light');
  expect(settings.widgetAppearance).toEqual({ theme: 'light', opacity: 1, showOtherMonth: true });
});
