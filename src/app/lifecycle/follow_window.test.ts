import { beforeEach, expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { AppMoments } from '../../app_state/app_moments.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { followWindow } from './follow_window.ts';

const hour = 3_600_000;
let clock: ManualClock;
let isVisible: ValueNotifier<boolean>;
let handOver: () => Promise<void>;
let heard: string[];
let never: Promise<void>;

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Ten minutes before midnight, so that the hours slept in the tests lead into a new day.
  clock = new ManualClock(DateTime.wall(2026, 5, 9, 23, 50).instant);
  isVisible = new ValueNotifier(true);
  heard = [];
  never = new Promise(() => {});
  const ticker = new Ticker(clock, isVisible);
  ticker.days.listen(() => heard.push('new day'));
  const moments = new AppMoments();
  const windows = {
    // Keeps the callback, so that a test can play the other window.
    beforeHandOver(finish: () => Promise<void>) {
      handOver = finish;
      return () => {};
    },
  };
  followWindow(moments, { clock, windows, isVisible, ticker });
  const fail = () => {
    throw new Error('broken');
  };
  moments.join('Broken', { save: fail, hidden: fail, back: fail, closed: fail });
  moments.join('Hanging', { save: () => never, hidden: () => never, back: () => never });
  moments.join('Feature', {
    save: () => heard.push('save'),
    hidden: () => heard.push('hidden'),
    back: away => heard.push(`back after ${away / hour} h`),
    closed: () => heard.push('closed'),
  });
});

test('who is left and looked at again hears of it once, after the new day has come', () => {
  isVisible.value = false;
  expect(heard).toEqual(['save', 'hidden']);
  // No timer runs while the machine sleeps.
  clock.instant += 8 * hour;
  // The time away is taken at this moment, and told 50 ms later. That is why it is exactly 8 h,
  // though the clock then moves on by half an hour.
  isVisible.value = true;
  clock.advance(hour / 2);
  expect(heard.slice(2)).toEqual(['new day', 'back after 8 h']);
});

test('a machine that slept has been left too, though its window was in sight all the time', () => {
  clock.advance(hour / 60);
  // The window was last known to be seen at the minute before, so the time away is slightly more
  // than 9 h.
  clock.instant += 9 * hour;
  clock.advance(11_000);
  expect(heard).toEqual(['new day', expect.stringMatching(/^back after 9\./)]);
});

test('another window takes over when all is saved, or when somebody takes too long for that', async () => {
  // Not awaited: it also waits for the save that never ends.
  void handOver();
  await Promise.resolve();
  expect(heard).toEqual(['save']);
  // Exactly the limit for saving, after which the closing is told.
  clock.advance(3_000);
  await vi.waitFor(() => expect(heard).toEqual(['save', 'closed']));
});
