/*
 * Tests the states behind the calculator's tabs without rendering them. Each test opens a
 * calculator on a device whose clock stands at a given moment, builds a mode from the shared
 * services and rules, and then calls the methods that the controls would call. Copied texts are
 * compared whole, since they bring together the counts, the labels and the notes of a result.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { StatutoryDayTable, statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { DateCalculatorState } from './date_calculator.ts';
import { DateDifferenceMode } from './date_difference_mode.ts';
import { DateShiftMode } from './date_shift_mode.ts';
import { SolarLunarConverterMode } from './solar_lunar_converter_mode.ts';

/**
 * Builds the services around the given time and disposes of the device when the test is finished.
 * It must therefore be called while a test runs.
 */
async function openCalculator(now: DateTime) {
  const device = await createTestDevice({ now });
  onTestFinished(() => device.dispose());
  const toasts = new ToastCenter(device.clock, () => null);
  const statutoryDays = new StatutoryDayTable();
  const services = new Services()
    .provide(deviceKey, device)
    .provide(tickerKey, new Ticker(device.clock, new ValueNotifier(true)))
    .provide(toastCenterKey, toasts)
    .provide(statutoryDayTableKey, statutoryDays);
  const calculator = new DateCalculatorState({ services });
  calculator.attach(() => {});
  // The `rules` in `props` are those of this moment. After `chooseRule` a test has to pass the new
  // ones on itself.
  return {
    device,
    services,
    calculator,
    statutoryDays,
    toasts,
    props: { services, rules: calculator.rules },
  };
}

test('tells how far two days are apart', async () => {
  const { calculator, props, services } = await openCalculator(DateTime.wall(2025, 3, 10, 9));
  const mode = new DateDifferenceMode(props);
  mode.change({ basis: 'neither' });
  mode.showLast30Days();
  mode.change({ basis: 'excludeStart' });
  // The start becomes 2025-03-10 and the end 2025-02-09. The day that does not count is still 9
  // February, now as the end, so 10 February to 10 March remain: 29 days.
  mode.swap();
  expect([mode.isReversed, mode.range.basis, mode.counts.totalDays]).toEqual([true, 'excludeEnd', 29]);

  // The calculator replaces its rules, but the mode still holds the old ones. It recounts once it
  // has the new props and `propsChanged` is called.
  calculator.chooseRule(false);
  mode.props = { services, rules: calculator.rules };
  mode.propsChanged();
  // The 29 counted days begin and end on a Monday: four full weeks with 20 workdays and 8 weekend
  // days, and one more workday.
  expect(mode.differenceCopyText()).toBe(
    [
      '2025-03-10 至 2025-02-09',
      '相隔 29 天（4周1天）',
      '日历跨度 1个月 1天',
      '不计结束日，共 29 天',
      '工作日 21 天，休息日 8 天',
      '普通周末 8 天，放假 0 天，补班 0 天（已计入工作日）',
      '规则：周一至周五',
    ].join('\n'),
  );
});

test('newer days off make new rules, and the chosen one stays', async () => {
  const { calculator, statutoryDays } = await openCalculator(DateTime.wall(2028, 1, 1));
  // A Monday, so it is a workday for as long as the table has no entry for it.
  const newYear = DateTime.wall(2028, 1, 3);
  expect([calculator.rules.isWorkday(newYear), calculator.rules.isUnpublished(newYear, newYear)]).toEqual([
    true,
    true,
  ]);
  const { rules } = calculator;
  statutoryDays.apply({ version: '2711', data: [{ date: '20280103', state: '休' }] });
  // The rules are replaced and not changed in place, which lets views notice the difference.
  expect(calculator.rules).not.toBe(rules);
  // That the Monday is now off also shows that the adjusted rule was kept, since by weekdays alone
  // it would still be a workday.
  expect([calculator.rules.isWorkday(newYear), calculator.rules.isUnpublished(newYear, newYear)]).toEqual([
    false,
    false,
  ]);
});

test('tells how it came to a day', async () => {
  const { props } = await openCalculator(DateTime.wall(2027, 1, 31, 9));
  const mode = new DateShiftMode(props);
  expect([mode.shiftDescription, mode.distance]).toEqual(['2027-01-31 往后 1天', 1]);

  // One month after 31 January is cut to 28 February, a Sunday, and the policy moves it on to
  // Monday, 1 March. `byWorkdays` makes no difference to a shift by months.
  mode.change({ unit: 'month', policy: 'next', byWorkdays: true });
  expect(mode.shiftCopyText()).toBe(
    [
      '2027-01-31 往后 1个月',
      '2027年3月1日 星期一',
      '农历2027年正月廿四',
      '实际相隔 29 天（不计起始日）',
      '遇休息日：顺延至工作日',
      '工作日规则：中国大陆调休，未配置日期按周一至周五',
      '已取月底 2027-02-28',
      '原结果 2027-02-28，已顺延至工作日',
    ].join('\n'),
  );
  // The next shift starts from the moved day, 1 March, and not from 28 February, so one month
  // leads to 1 April.
  mode.continueFromResult();
  expect(mode.result?.date.formatDateKey()).toBe('2027-04-01');
});

test('carries the single amount over once', async () => {
  const { props } = await openCalculator(DateTime.wall(2025, 1, 31));
  const mode = new DateShiftMode(props);
  mode.change({ singleAmount: '3', unit: 'month', byWorkdays: true });
  // Takes the single amount over into the combined ones, here 3 months.
  mode.setCombined(true);
  mode.changeCombinedAmount('day', '04');
  mode.setCombined(false);
  // An empty amount gives neither a result nor an error, since the user may still be typing.
  mode.change({ singleAmount: '' });
  expect([mode.result, mode.error]).toEqual([null, '']);
  // The second switch must not carry over again, or the empty amount would replace the 3 months.
  mode.setCombined(true);
  // The day amount stays as typed, `04`, while the description reads it as 4.
  expect(mode.input.combinedAmounts).toEqual({ year: '0', month: '3', week: '0', day: '04' });
  expect(mode.shiftDescription).toBe('2025-01-31 往后 3个月 4个工作日');

  // 2025 plus 100 years lies beyond 2100, so an error takes the place of the result.
  mode.changeCombinedAmount('year', '100');
  expect([mode.result, mode.error]).toEqual([null, '推算结果超出 1900—2100 年，请减小推算量']);
});

test('converts only what has a date in both calendars', async () => {
  const { props, toasts } = await openCalculator(DateTime.wall(2025, 1, 31));
  const mode = new SolarLunarConverterMode(props);
  // One day before the first day that can be converted. The date stays at today, and a toast names
  // the range.
  mode.setDate(DateTime.wall(1900, 1, 30));
  expect(mode.date.formatDateKey()).toBe('2025-01-31');
  expect(toasts.toast.value?.text).toBe('公农历换算支持 1900年1月31日—2100年12月31日');
  mode.setDate(DateTime.wall(1900, 1, 31));
  expect(mode.date.formatDateKey()).toBe('1900-01-31');
});

// All three modes are created one minute before midnight at the end of a year, so the day, the
// month and the year change together.
test('until it is used a calculation begins with today, also after midnight', async () => {
  const { device, props } = await openCalculator(DateTime.wall(2026, 12, 31, 23, 59));
  const [range, shift, used] = [
    new DateDifferenceMode(props),
    new DateShiftMode(props),
    new DateShiftMode(props),
  ];
  for (const mode of [range, shift, used]) mode.attach(() => {});
  used.change({ singleAmount: '100' });
  // 60,000 ms bring the clock to 2027-01-01 00:00. The unused range moves to January and ends on
  // the 31st, the unused shift starts on the new day, and the used one keeps its start.
  device.clock.advance(60_000);
  expect([range.range.end, shift.input.start, used.input.start].map(day => day.formatDateKey())).toEqual([
    '2027-01-31',
    '2027-01-01',
    '2026-12-31',
  ]);
});
