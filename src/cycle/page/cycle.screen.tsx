/*
 * Registers a set of named sample views of the cycle page and its two editors. All views share
 * fixtures with fixed dates around 6 January 2027, so they look alike whenever they are opened.
 * SampleCycles receives that day along with the periods, day records or guest records a view
 * needs, and the page or the forms are drawn inside it. The views differ only in this data and in
 * the day that is chosen at first.
 */
import { type ReactNode, useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CyclePage } from './cycle_page.tsx';
import { FeelingsFormState } from './editor/feelings_form.ts';
import { FeelingsForm } from './editor/feelings_form.tsx';
import { PeriodFormState } from './editor/period_form.ts';
import { PeriodForm } from './editor/period_form.tsx';
import { CycleColors } from './look/cycle_colors.tsx';
import { SampleCycles } from './samples/sample_cycles.tsx';

/**
 * The year defaults to 2027, so dates in late 2026 have to name theirs.
 */
const day = (month: number, number: number, year = 2027) => DateTime.wall(year, month, number);
const today = day(1, 6);

/**
 * The newest period has no end and began two days before the sample today, so 6 January is its
 * third day.
 */
const periods = [
  new CyclePeriod({ start: day(1, 4) }),
  new CyclePeriod({ start: day(12, 7, 2026), end: day(12, 11, 2026) }),
  new CyclePeriod({ start: day(11, 9, 2026), end: day(11, 13, 2026) }),
];
/**
 * Still without an end 36 days after its start, which is the case in which the page asks for the
 * end.
 */
const forgotten = [new CyclePeriod({ start: day(12, 1, 2026) })];

const note =
  '下午开会时肚子一阵一阵地疼，喝了热水，躺了半小时以后好一些。晚上早早睡下，半夜醒了一次。明天记得带止痛药和暖宝宝，跑步改到周末。';
const feelings = {
  flowLevel: 3,
  painLevel: 2,
  symptoms: ['cramps', 'fatigue', 'sleep'],
  notes: note.repeat(4),
};
/**
 * Forms takes the entry at index 2 as the record of today, so keep that position when adding days.
 */
const days = [
  new CycleDayRecord({ date: day(1, 4) }).withFeelings({ ...feelings, flowLevel: 4, painLevel: 4 }),
  new CycleDayRecord({ date: day(1, 5) }).withFeelings({ ...feelings, symptoms: [], notes: '' }),
  new CycleDayRecord({ date: today }).withFeelings(feelings),
  new CycleDayRecord({ date: day(1, 2) }).withMenstruating(false),
  new CycleDayRecord({ date: day(12, 30, 2026) }).withFeelings({ ...feelings, flowLevel: 0, painLevel: 0 }),
];

export const screen: RegisteredScreen = {
  title: '生理周期',
  views: {
    经期中: () => <Sample day={today} />,
    排卵期: () => <Sample day={day(1, 19)} />,
    答过没来: () => <Sample day={day(1, 2)} />,
    忘了结束: () => (
      <SampleCycles today={today} periods={forgotten}>
        <CyclePage embedded />
      </SampleCycles>
    ),
    没有记录: () => (
      <SampleCycles today={today}>
        <CyclePage embedded />
      </SampleCycles>
    ),
    登录前有记录: () => (
      <SampleCycles today={today} periods={periods} guests={[...forgotten, ...days]}>
        <CyclePage embedded />
      </SampleCycles>
    ),
    每日记录: () => (
      <SampleCycles today={today} periods={periods} days={days}>
        <Forms />
      </SampleCycles>
    ),
  },
};

/**
 * The chosen day is renamed because `day` is already the helper that builds dates.
 */
function Sample({ day: shown }: { readonly day: DateTime }): ReactNode {
  return (
    <SampleCycles today={today} periods={periods} days={days}>
      <CyclePage input={shown} />
    </SampleCycles>
  );
}

/** The forms as they stand in their dialogs. */
function Forms() {
  const services = useContext(ServicesContext);
  // The forms stand here without a dialog around them, so there is nothing to close.
  const close = () => {};
  // 20 December lies between the period that ended on 11 December and the one from 4 January, so
  // the last form adds a period before an existing one.
  return (
    <CycleColors>
      <div style={{ display: 'grid', gap: 24, maxWidth: 480, padding: 16 }}>
        <FeelingsForm form={new FeelingsFormState(services, today, days[2] ?? null)} close={close} />
        <PeriodForm form={new PeriodFormState(services, today, null)} close={close} />
        <PeriodForm form={new PeriodFormState(services, day(12, 20, 2026), null)} close={close} />
      </div>
    </CycleColors>
  );
}
