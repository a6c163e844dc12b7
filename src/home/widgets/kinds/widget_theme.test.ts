/*
 * Tabulates, for each theme, whether it is dark and which background it gets, first on a light
 * device and then on a dark one. The whole table is compared at once, so a new theme needs a row
 * here, in the order of the values.
 */
import { expect, test } from 'vitest';
import { WidgetTheme } from '../../../app_state/enumerations.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { isWidgetThemeDark, widgetPalette } from './widget_theme.ts';

test('only one theme follows the device, and each has its own ground', () => {
  const looks = WidgetTheme.values.map(theme => [
    theme,
    ...[false, true].map(systemDark => {
      const isDark = isWidgetThemeDark(theme, systemDark);
      return `${isDark ? 'dark' : 'light'} ${cssColor(widgetPalette(theme, isDark).background)}`;
    }),
  ]);
  expect(looks).toEqual([
    ['system', 'light #fafafa', 'dark #212837'],
    ['light', 'light #fafafa', 'light #fafafa'],
    ['dark', 'dark #212837', 'dark #212837'],
    ['frost', 'dark #212837', 'dark #212837'],
    ['nightBlue', 'dark #0d1540', 'dark #0d1540'],
    ['mint', 'light #dff5e6', 'light #dff5e6'],
  ]);
});
