/*
 * Plays one window through a row of presses on a manual clock. The steps build on each other,
 * since the window, the clock and the three flags carry over from one expectation to the next.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { SmallCalendarWindow } from './small_calendar_window.ts';

test('the icon opens and closes it, a press elsewhere closes it, and typed text keeps it', () => {
  const clock = new ManualClock(0);
  let isOpen = false;
  let holdsText = false;
  let isCovered = false;
  const open = () => {
    isOpen = true;
    return () => {
      isOpen = false;
    };
  };
  const calendar = new SmallCalendarWindow({
    ...{ clock, open },
    holdsText: () => holdsText,
    isCovered: () => isCovered,
  });
  const after = (action: () => void) => {
    action();
    return isOpen;
  };
  const pressIcon = () => {
    // A full second is longer than the 500 milliseconds within which presses count as one, so this
    // is a press of its own.
    clock.advance(1_000);
    calendar.iconPressed(null);
  };
  const pressAgain = () => calendar.iconPressed(null);
  const pressElsewhere = () => calendar.left();

  expect([after(pressIcon), after(pressIcon), after(pressIcon)]).toEqual([true, false, true]);
  expect(after(pressAgain)).toBe(true);
  // A single press on the icon takes the focus away from the window first.
  expect([after(pressElsewhere), after(pressAgain)]).toEqual([false, false]);
  expect(after(pressIcon)).toBe(true);

  holdsText = true;
  expect([after(pressElsewhere), after(pressIcon)]).toEqual([true, true]);
  holdsText = false;
  calendar.isPinned = true;
  isCovered = true;
  // Pinning stops the press elsewhere. The icon closes the covered window and opens a new one, so
  // it still counts as open.
  expect([after(pressElsewhere), after(pressIcon)]).toEqual([true, true]);
  isCovered = false;
  expect(after(pressIcon)).toBe(false);
});
