/*
 * Drives `CompactMonthCalendarState` without rendering it, and compares the month in sight and the
 * marked days after each step. Choices and keys go straight to the state, while new props come in
 * the way an owner would hand them over. The steps build on each other, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { sampleServices } from '../grid/samples/sample_services.ts';
import { CompactMonthCalendarState } from './compact_month_calendar.ts';

test('shows the month of what is chosen, whoever has chosen it', async () => {
  await using device = await createTestDevice();
  const ticker = new Ticker(device.clock, new ValueNotifier(true));
  const services = sampleServices(device, ticker, new PlainTextMeasure(), {});
  const onSelectionChange = vi.fn();
  const propsOf = (displayMonth: string, ...selection: string[]) => ({
    services,
    displayMonth: day(displayMonth),
    initialSelection: selection.map(day),
    onSelectionChange,
    choosesDay: false,
  });
  const week = ['2025-12-01', '2025-11-30'];
  const calendar = new CompactMonthCalendarState(propsOf('2025-11-30', ...week));
  calendar.attach(() => {});
  // `propsChanged` reads the new props from the state and gets the old ones as its argument, so
  // the swap has to come first.
  const handIn = (props: ReturnType<typeof propsOf>) => {
    const previous = calendar.props;
    calendar.props = props;
    calendar.propsChanged(previous);
  };
  const shown = () => [
    calendar.month.formatDateKey().slice(0, 7),
    ...calendar.selection.map(selected => selected.formatDateKey().slice(5)),
  ];
  expect(shown()).toEqual(['2025-11', '11-30', '12-01']);

  calendar.choose(day('2025-12-01'));
  expect(shown()).toEqual(['2025-12', '12-01']);
  expect(onSelectionChange.mock.calls).toEqual([[[day('2025-12-01')]]]);
  // Equal props leave the choice alone; only another display day or another selection marks the
  // week again.
  handIn(propsOf('2025-11-30', ...week));
  expect(shown()).toEqual(['2025-12', '12-01']);
  handIn(propsOf('2025-12-01', ...week));
  expect(shown()).toEqual(['2025-12', '11-30', '12-01']);

  handIn(propsOf('2026-01-01'));
  expect(shown()).toEqual(['2026-01']);
  calendar.choose(day('2026-02-14'));
  // An empty selection still counts as given, so moving from 1 to 20 January drops 14 February and
  // leads back.
  handIn(propsOf('2026-01-20'));
  expect(shown()).toEqual(['2026-01']);

  const down = { key: 'ArrowDown', shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
  calendar.pressKey(down);
  expect(shown()).toEqual(['2026-01']);
  handIn({ ...propsOf('2026-01-31', '2026-01-31'), choosesDay: true });
  // Otherwise the day focused by the last key would win over the marked one. From 31 January,
  // seven days down is 7 February.
  calendar.focusedDay = null;
  calendar.pressKey(down);
  expect(shown()).toEqual(['2026-02', '02-07']);
});

function day(text: string): DateTime {
  const value = DateTime.parse(text);
  if (!value) throw new Error(text);
  return value;
}
