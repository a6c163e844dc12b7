/*
 * Checks the titles shown for birthdays and anniversaries, through the event that holds them. The
 * table covers names with and without the words for the day, Latin or digit endings that need a
 * space, and origin years that are unknown or equal to the year of the event.
 */
import { expect, test } from 'vitest';
import type { SpecialEventType } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from './calendar_event.ts';

test.each<[string, SpecialEventType, number, string]>([
  ['妈妈', 'birthday', 2000, '妈妈24岁生日'],
  ['Vivian', 'birthday', 2000, 'Vivian 24岁生日'],
  ['宝宝2', 'birthday', 2021, '宝宝2 3岁生日'],
  ['妈妈', 'birthday', 2024, '妈妈出生日'],
  ['妈妈', 'birthday', 1800, '妈妈的生日'],
  ['小明生日', 'birthday', 2000, '小明24岁生日'],
  ['小明的生日', 'birthday', 0, '小明的生日'],
  ['小明的生日', 'birthday', 2000, '小明24岁生日'],
  ['我的生日', 'birthday', 0, '我的生日'],
  ['我的生日', 'birthday', 2000, '我的24岁生日'],
  ['生日', 'birthday', 0, '生日'],
  ['结婚', 'anniversary', 2019, '结婚5周年纪念日'],
  ['MIT', 'anniversary', 2019, 'MIT 5周年纪念日'],
  ['结婚', 'anniversary', 1, '结婚纪念日'],
  ['结婚纪念日', 'anniversary', 2019, '结婚5周年纪念日'],
  ['登顶纪念', 'anniversary', 1, '登顶纪念日'],
  ['结婚3周年', 'anniversary', 2019, '结婚5周年纪念日'],
  ['高考', 'countdown', 2000, '高考'],
  ['例会', 'none', 2000, '例会'],
  ['', 'none', 2000, '无标题'],
])('%s, %s since %i', (title, type, originYear, expected) => {
  const specialData = new SpecialDateData({ type, originYear });
  const event = new CalendarEvent({ title, specialData, start: DateTime.wall(2024, 6, 1) });
  // The count goes by the start in 2024, not by the 2026 passed in: 2024 - 2000 gives 24.
  expect(event.displayTitle(2026)).toBe(expected);
  expect(event.copyWith({ milestoneDays: 100 }).displayTitle(2026)).toBe(title || '无标题');
});

test('a lunar birthday in January belongs to the lunar year before', () => {
  const specialData = new SpecialDateData({ type: 'birthday', isLunar: true, originYear: 2000 });
  // The lunar new year of 2025 fell on 29 January, so 7 January still counts as 2024, and 2024 -
  // 2000 gives 24.
  const event = new CalendarEvent({ title: '爸爸', specialData, start: DateTime.wall(2001, 1, 2) });
  expect(event.displayTitle(2026, DateTime.wall(2025, 1, 7))).toBe('爸爸24岁生日');
});
