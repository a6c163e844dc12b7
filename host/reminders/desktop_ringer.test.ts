/*
 * Checks how the ringer shares an alarm with an open window, so that the user is told neither
 * twice nor not at all. Notices, tones and windows are replaced by functions that write a word
 * into one list, and its order shows what was done and when.
 */
import { expect, test } from 'vitest';
import type { PlannedReminder } from '../../src/platform/reminders.ts';
import { DesktopNotices } from './desktop_notices.ts';
import { DesktopRinger } from './desktop_ringer.ts';
import { DesktopSounds } from './desktop_sounds.ts';

const reminder: PlannedReminder = {
  id: 'walk',
  time: 0,
  reading: null,
  title: '',
  body: '',
  payload: '',
  isContinuous: true,
};

// Each row gives whether a window is open, what it does by itself, and the expected words. What a
// window took over counts only while it is open: in the fourth row it took both, but is gone, so
// everything falls to the desktop.
test.each([
  ['without a window', false, { notices: false, sounds: true }, 'notice tone window'],
  ['beside a window', true, { notices: false, sounds: true }, 'notice'],
  ['beside a window that shows notices itself', true, { notices: true, sounds: true }, ''],
  ['after that window was closed', false, { notices: true, sounds: true }, 'notice tone window'],
  ['beside a window that its browser keeps silent', true, { notices: true, sounds: false }, 'tone'],
])('%s an alarm is told once', (_, hasWindow, taken, expected) => {
  const told: string[] = [];
  const notices = new DesktopNotices();
  notices.show = () => told.push('notice');
  const sounds = new DesktopSounds([], () => hasWindow);
  sounds.play = () => told.push('tone');
  const ringer = new DesktopRinger({
    notices,
    sounds,
    hasWindow: () => hasWindow,
    isWindowComing: () => false,
    openWindow: () => told.push('window'),
  });
  ringer.leaveToWindow(taken);
  const answers = { stop() {}, snooze() {}, open() {} };
  const plan = { revision: 1, reminders: [], sound: 'gentle', isAlarm: true };
  ringer.ring(reminder, plan, answers);
  // Read at once, as `ring` does all of this before it returns.
  expect(told.join(' ')).toBe(expected);
  // A second alarm that is due at the same time finds the window on its way.
  ringer.ring({ ...reminder, id: 'call' }, plan, answers);
  expect(told.filter(one => one === 'window').length).toBeLessThan(2);

  // A window that is loaded again is silent until it is pressed. What was answered stays so.
  ringer.silence('walk');
  told.length = 0;
  ringer.leaveToWindow({ notices: true, sounds: false });
  // Both alarms rang on, but "walk" was silenced, so only "call" sounds again.
  expect(told).toEqual(['tone']);
});
