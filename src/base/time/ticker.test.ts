import { beforeEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ValueNotifier } from '../change/change_notifier.ts';
import { DateTime } from './date_time.ts';
import { Ticker } from './ticker.ts';

const minute = 60_000;
let clock: ManualClock;
let isVisible: ValueNotifier<boolean>;
let ticker: Ticker;
let heard: string[];

beforeEach(() => {
  clock = new ManualClock(DateTime.wall(2024, 5, 9, 23, 57, 40).instant);
  isVisible = new ValueNotifier(true);
  ticker = new Ticker(clock, isVisible);
  heard = [];
});

function listen() {
  const cancels = [
    ticker.minutes.listen(() => heard.push(clock.now.toIso().slice(11, 19))),
    ticker.days.listen(() => heard.push(clock.today.formatDateKey())),
  ];
  return () => {
    for (const cancel of cancels) cancel();
  };
}

test('tells at full minutes and at midnight, as long as somebody listens', () => {
  const cancel = listen();
  clock.advance(3 * minute);
  expect(heard).toEqual(['23:58:00', '23:59:00', '2024-05-10', '00:00:00']);
  cancel();
  clock.advance(5 * minute);
  listen();
  expect(heard).toHaveLength(4);
});

test('finds soon that the machine has slept or the clock was set', () => {
  listen();
  clock.instant += 10 * 60 * minute;
  clock.advance(10_000);
  expect(heard).toEqual(['2024-05-10', '09:57:50']);
  clock.instant -= 60 * minute;
  clock.advance(10_000);
  expect(heard.slice(2)).toEqual(['08:58:00']);
});

test('rests while the window is hidden and catches up when it is shown', () => {
  listen();
  isVisible.value = false;
  clock.advance(30 * minute);
  expect(heard).toEqual([]);
  isVisible.value = true;
  expect(heard).toEqual(['2024-05-10', '00:27:40']);
  isVisible.value = false;
  isVisible.value = true;
  expect(heard).toHaveLength(2);
});

test('tells each second as long as somebody wants to know', () => {
  listen();
  clock.advance(700);
  let seconds = 0;
  const cancel = ticker.seconds.listen(() => seconds++);
  clock.advance(299);
  expect(seconds).toBe(0);
  clock.advance(60_001);
  expect([seconds, heard]).toEqual([61, ['23:58:00']]);
  cancel();
  clock.advance(minute);
  expect([seconds, heard.length]).toEqual([61, 2]);
});
