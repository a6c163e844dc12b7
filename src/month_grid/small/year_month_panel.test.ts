/*
 * Tests the state behind the year and month panel without drawing it. Each test opens a panel
 * through `openPanel`, drives it by turns, choices and keys, and then compares titles, labels and
 * marks. The tests follow one panel through many steps, so the order of the calls matters.
 */
import { expect, test, vi } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { YearMonthPanelState } from './year_month_panel.ts';

function openPanel(year: number, month: number) {
  const onMonthPicked = vi.fn();
  // The 9th, so that a result on the 1st can't simply be the day that was put in.
  const initialMonth = DateTime.wall(year, month, 9);
  const panel = new YearMonthPanelState({ today: DateTime.wall(2025, 10, 21), initialMonth, onMonthPicked });
  const marked = (mark: 'isSelected' | 'isCurrent') =>
    panel.tiles.filter(tile => tile[mark]).map(({ label }) => label);
  // Finds a tile by its label among those shown now, so the right page must be open first.
  const choose = (label: string) => panel.choose(panel.tiles.find(tile => tile.label === label)?.value ?? 0);
  return { panel, marked, choose, onMonthPicked };
}

test('a year is chosen among twelve, then a month of it', () => {
  const { panel, marked, choose, onMonthPicked } = openPanel(2025, 3);
  expect([panel.title, marked('isSelected'), marked('isCurrent')]).toEqual(['2025年', ['3月'], ['10月']]);

  panel.toggleYearPage();
  expect([panel.title, marked('isSelected')]).toEqual(['2020–2031', ['2025']]);
  panel.turn(-1);
  expect(panel.title).toBe('2008–2019');
  choose('2013');
  // The panel stands on March 2013, yet nothing is marked, since the mark belongs to March 2025.
  expect([panel.title, marked('isSelected')]).toEqual(['2013年', []]);
  panel.toggleYearPage();
  // Choosing a year leaves the twelve years where they were turned to.
  expect(panel.title).toBe('2008–2019');
  panel.toggleYearPage();

  panel.turn(-1);
  panel.toggleYearPage();
  // Turning the months from 2013 to 2012 sets the years anew, from the start of the decade: 2010.
  expect(panel.title).toBe('2010–2021');
  panel.toggleYearPage();
  choose('8月');
  expect(onMonthPicked.mock.calls).toEqual([[DateTime.wall(2012, 8)]]);
});

test('goes no further than the calendar', () => {
  const { panel } = openPanel(2100, 11);
  expect([panel.hasPrevious, panel.hasNext]).toEqual([true, false]);
  // November and four more would be March 2101, so the step ends at the last month.
  panel.press('ArrowDown', 4);
  expect(panel.tiles.find(({ value }) => value === panel.tabStop)?.label).toBe('12月');

  panel.toggleYearPage();
  expect([panel.title, panel.hasNext]).toEqual(['2100–2111', false]);
  expect(panel.tiles.filter(({ isEnabled }) => isEnabled).map(({ label }) => label)).toEqual(['2100']);
});

test('arrow keys go on in the next year', () => {
  const { panel } = openPanel(2025, 11);
  // Four months after November 2025 is March 2026, and the panel turns with it.
  expect(panel.press('ArrowDown', 4)).toBe(true);
  expect([panel.title, panel.tiles.find(({ value }) => value === panel.tabStop)?.label]).toEqual([
    '2026年',
    '3月',
  ]);
  expect(panel.press('Tab', 4)).toBe(false);
});
