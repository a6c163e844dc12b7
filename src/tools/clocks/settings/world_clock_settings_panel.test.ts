/*
 * Drives the settings state without a view and checks which cities the stored options then give.
 * Each edit goes through the panel, whose onChange collects the options, and a fresh
 * WorldClockSettings reads them back. So the names come from what was handed over, not from what
 * the editor holds.
 */
import { expect, test } from 'vitest';
import type { CardOptions } from '../clock_options.ts';
import { WorldClockSettings } from '../world_clock_settings.ts';
import { WorldClockSettingsState } from './world_clock_settings_panel.ts';

function openSettings(options: CardOptions) {
  const saved: CardOptions[] = [options];
  const panel = new WorldClockSettingsState({ options, onChange: changed => saved.push(changed) });
  return {
    panel,
    names: () => new WorldClockSettings(saved.at(-1) ?? {}).cities.map(city => city.displayName),
  };
}

// The three edits build on each other: the Shanghai zone of the second is still there in the
// third, where an emptied name falls back to 北京.
test('an unnamed city is called after its new zone, one with a name of its own keeps it', () => {
  const { panel, names } = openSettings({});
  panel.edit(1);
  panel.pickZone();
  panel.setZone('Europe/Paris');
  panel.saveCity();
  expect(panel.settings.cities[1]).toMatchObject({ zone: 'Europe/Paris', name: '' });

  // The trailing space is trimmed on saving.
  panel.edit(0);
  panel.setName('深圳办公室 ');
  panel.pickZone();
  panel.setZone('Asia/Shanghai');
  panel.saveCity();
  expect(names()).toEqual(['深圳办公室', '巴黎', '纽约']);

  panel.edit(0);
  panel.setName('');
  panel.saveCity();
  expect(names()[0]).toBe('北京');
});

// An unnamed Asia/Shanghai would show as 北京, so the picked name 上海 is stored as the city's own.
test('a city that was picked is added at the end, and going back adds none', () => {
  const { panel, names } = openSettings({ cities: ['Asia/Tokyo'] });
  panel.pickZone();
  panel.back();
  expect([panel.isPickingZone, names()]).toEqual([false, ['东京']]);
  panel.pickZone();
  panel.setZone('Asia/Shanghai');
  expect([panel.isPickingZone, names()]).toEqual([false, ['东京', '上海']]);

  // The first step back closes the zone list and keeps the editor, the second drops the typed
  // name.
  panel.edit(1);
  panel.setName('家');
  panel.pickZone();
  panel.back();
  panel.back();
  expect([panel.edited, names()]).toEqual([null, ['东京', '上海']]);
});
