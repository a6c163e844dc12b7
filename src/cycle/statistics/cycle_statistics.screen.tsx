/*
 * Builds the gallery pictures of the statistics page, from no records at all to 130 periods. Dates
 * count back from a fixed day and values follow from the index, so the records are the same at
 * each run. Sample passes them to SampleCycles, which stands around the real page.
 */
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleCycles } from '../page/samples/sample_cycles.tsx';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleStatisticsPage } from './cycle_statistics_page.tsx';
// Loads what the page fetches later: a picture does not wait for it.
import './lower_cards.tsx';

const today = DateTime.wall(2027, 1, 10);

/** Periods of which the last one ended a week ago. `lengths`: the days between two starts, from the newest back. */
function periodsOf(lengths: readonly number[], longNotes = ''): readonly CyclePeriod[] {
  // Moves back as the map runs, so the order matters: lengths 24 and 92 give starts on 30 December
  // and 6 December. The last length is applied after its period is made and changes nothing, which
  // is why a single 0 gives one period.
  let start = today.addDays(-11);
  return lengths.map((length, place) => {
    // The third row gets the long note, so it is among the first rows of the list.
    const notes = place === 2 ? longNotes : '';
    const period = new CyclePeriod({ start, end: start.addDays(3 + (place % 3)), notes });
    start = start.addDays(-length);
    return period;
  });
}

/**
 * A square modulo 7 is 0, 1, 2 or 4, so the lengths are 26, 27, 28 or 30 days.
 */
const tenYears = periodsOf(Array.from({ length: 130 }, (_, place) => 26 + ((place * place) % 7)));
const irregular = periodsOf(
  [24, 92, 31, 45, 19, 28, 61],
  '换了新药，医生说前几个月可能不太准，下次复诊时带上这份记录，再问一问剂量。'.repeat(4),
);
const days = Array.from({ length: 24 }, (_, place) =>
  new CycleDayRecord({ date: today.addDays(-3 * place) }).withFeelings({
    flowLevel: place % 6,
    painLevel: (place * 5) % 6,
    symptoms: place % 2 ? ['cramps', 'fatigue'] : ['sleep'],
    notes: place % 5 ? '' : '睡得很早',
  }),
);
/**
 * Keeps the date but no level and no symptom, which shows the card with records and two empty
 * panels.
 */
const onlyNotes = days.slice(0, 1).map(day => new CycleDayRecord({ date: day.date, notes: '有点累' }));

export const screen: RegisteredScreen = {
  title: '经期统计',
  views: {
    没有记录: () => <Sample />,
    一次经期: () => <Sample periods={periodsOf([0])} />,
    十年: () => <Sample periods={tenYears} days={days} />,
    不规律: () => <Sample periods={irregular} days={onlyNotes} />,
  },
};

interface SampleProps {
  readonly periods?: readonly CyclePeriod[];
  readonly days?: readonly CycleDayRecord[];
}

function Sample(records: SampleProps) {
  return (
    <SampleCycles today={today} {...records}>
      <CycleStatisticsPage />
    </SampleCycles>
  );
}
