/*
 * Shows how cycle lengths or period lengths have changed, with a switch between the two. The
 * choice is not kept here: it comes in as a prop, and a click only reports the wanted value
 * through `onChange`. That one flag picks the words and the series together, and the number of
 * entries then decides between a chart, a single entry and a hint.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import InsightsOutlined from '@mui/icons-material/InsightsOutlined';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import {
  averageDays,
  type CycleLengthEntry,
  type CycleStatistics,
  formatAverageDays,
  rangeOfDays,
} from '../rules/cycle_statistics.ts';
import styles from './change_card.module.css';
import { ChangeChart } from './change_chart.tsx';
import { StatisticsCard } from './statistics_card.tsx';

interface SeriesWords {
  readonly title: string;
  /**
   * Set into the middle of sentences, as in 最近 3 次周期记录 or 平均周期.
   */
  readonly noun: string;
  /**
   * Shown in place of a chart while the series is empty.
   */
  readonly nothing: string;
  readonly footnote: string;
}

const cycleWords: SeriesWords = {
  title: '周期长度',
  noun: '周期',
  nothing: '记录两次经期开始后，可查看周期变化。',
  footnote: '周期长度为相邻两次已记录开始日之间的天数。',
};
const periodWords: SeriesWords = {
  title: '经期天数',
  noun: '经期',
  nothing: '记录经期结束后，可查看经期天数。',
  footnote: '仅统计已结束的经期，天数包含开始日和结束日。',
};

interface ChangeCardProps {
  readonly statistics: CycleStatistics;
  /** Whether the card shows how long periods lasted, and not how long cycles did. */
  readonly showPeriodLengths: boolean;
  /**
   * Gets the value of the chosen segment. The switch moves only when the caller passes that value
   * back as `showPeriodLengths`.
   */
  readonly onChange: (showPeriodLengths: boolean) => void;
}

/** The card 周期的变化. */
export function ChangeCard({ statistics, showPeriodLengths, onChange }: ChangeCardProps) {
  const words = showPeriodLengths ? periodWords : cycleWords;
  const series = showPeriodLengths ? statistics.periodLengths : statistics.cycleLengths;
  // Undefined for an empty series. It is used only when there are fewer than two entries, so it is
  // then the sole one.
  const [only] = series;
  return (
    <StatisticsCard icon={InsightsOutlined} title="周期的变化">
      <SegmentedButtonGroup
        label="图表"
        value={showPeriodLengths}
        options={[
          { value: false, label: cycleWords.title },
          { value: true, label: periodWords.title },
        ]}
        onChange={onChange}
        height={44}
        equalWidths
        expand
      />
      <p>
        最近 {series.length} 次{words.noun}记录
      </p>
      {series.length > 1 ? (
        <Changes series={series} words={words} startsAtZero={showPeriodLengths} />
      ) : only ? (
        <OnlyEntry entry={only} />
      ) : (
        <p className={styles.nothing}>{words.nothing}</p>
      )}
    </StatisticsCard>
  );
}

interface ChangesProps {
  readonly series: readonly CycleLengthEntry[];
  readonly words: SeriesWords;
  /**
   * True for period lengths. Besides going to the chart, it adds the line with the shortest and
   * longest period below it.
   */
  readonly startsAtZero: boolean;
}

function Changes({ series, words, startsAtZero }: ChangesProps) {
  // The fallbacks cover an empty series, which `ChangeCard` does not pass: it renders this part
  // from two entries on.
  const average = averageDays(series) ?? 0;
  const range = rangeOfDays(series) ?? { least: 0, most: 0 };
  return (
    <>
      <ChangeChart title={words.title} {...{ series, average, range, startsAtZero }} />
      <p>
        虚线：平均{words.noun} {formatAverageDays(average)}
        {startsAtZero && <br />}
        {startsAtZero && `已结束经期范围 ${range.least}–${range.most} 天`}
        <br />
        {words.footnote}
      </p>
    </>
  );
}

/**
 * Stands in for the chart when there is one entry, since a single value has nothing to be compared
 * with.
 */
function OnlyEntry({ entry: { date, days } }: { readonly entry: CycleLengthEntry }) {
  return (
    <>
      <div className={styles.only}>
        <CalendarTodayOutlined fontSize="small" />
        <span>{date.formatDateKey()}</span>
        <strong>{days} 天</strong>
      </div>
      <p>目前只有一次记录，继续记录后可比较变化。</p>
    </>
  );
}
