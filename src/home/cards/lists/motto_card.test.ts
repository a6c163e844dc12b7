import { expect, test, vi } from 'vitest';
import { Services } from '../../../app_state/services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { dailyMotto, mottoCopyText } from '../../../tools/day/daily_motto.ts';
import { MottoCardState } from './motto_card.ts';
import { MottoDetailState } from './motto_detail.ts';

const day = DateTime.wall(2027, 1, 6);

test('sayings follow one another by day and by press, and begin anew after the last one', () => {
  expect(dailyMotto(DateTime.wall(2020)).text).toBe('时间是一切财富中最宝贵的财富。');
  expect(dailyMotto(DateTime.wall(2019, 12, 31))).toBe(dailyMotto(DateTime.wall(2020), 244));
  expect(dailyMotto(day, 1)).toBe(dailyMotto(day.addDays(1)));
  expect(dailyMotto(day, 245)).toBe(dailyMotto(day));
});

test('after midnight a card shows the saying of the new day, also when its dialog is still open', () => {
  const card = new MottoCardState({ services: new Services(), date: day });
  card.next();
  card.next();
  expect(card.offset).toBe(2);
  card.props = { ...card.props, date: day.addDays(1) };
  card.turnTo(day, 3);
  expect(card.offset).toBe(0);
});

test('a copied saying is told only while it is shown', async () => {
  const write = vi.fn(async () => {});
  const detail = new MottoDetailState({
    clipboard: { write },
    date: day,
    initialOffset: 0,
    onOffsetChanged() {},
  });
  await detail.copy();
  expect(write).toHaveBeenCalledWith({ text: mottoCopyText(dailyMotto(day)) });
  expect(detail.copyState).toBe('copied');

  const late = detail.copy();
  detail.next();
  await late;
  expect(detail.copyState).toBe('idle');

  write.mockRejectedValue(new Error('refused'));
  await detail.copy();
  expect(detail.copyState).toBe('failed');
});
