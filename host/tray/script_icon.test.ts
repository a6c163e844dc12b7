/*
 * Runs ScriptIcon with a small Node program in place of the system's script, and checks how its
 * lines become presses and set hasPlace.
 */
import { expect, test, vi } from 'vitest';
import { ScriptIcon } from './script_icon.ts';

/** A script in place of that of the system. */
const scriptOf = (code: string) => [process.execPath, '-e', code] as const;

test('a script shows the icon and tells what is pressed; without its answer there is none', async () => {
  const presses = { openCalendar: vi.fn(), openApp: vi.fn(), quit: vi.fn() };
  // The last line it prints is 1, the index of the entry that quits. The open input keeps the
  // program running, so its end does not clear hasPlace before the checks.
  const script = scriptOf(`
    console.log('ready');
    console.log('icon');
    console.log('icon -8 1060');
    console.log(process.env.TRAY_MENU.split('|').indexOf('退出'));
    process.stdin.resume();
  `);
  const icon = new ScriptIcon('icon.png', presses, script);
  icon.show(true);
  expect(icon.hasPlace).toBe(false);
  await vi.waitFor(() => expect(presses.quit).toHaveBeenCalledOnce(), 30_000);
  expect([icon.hasPlace, presses.openCalendar.mock.calls, presses.openApp.mock.calls]).toEqual([
    true,
    [[null], [{ x: -8, y: 1060 }]],
    [],
  ]);
  // The row for the icon stays in the settings.
  icon.show(false);
  expect(icon.hasPlace).toBe(true);
});
