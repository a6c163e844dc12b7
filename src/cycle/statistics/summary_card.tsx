/*
 * Sums up the records in figures: counts, average lengths, the latest cycle and the range. The
 * figures come from the statistics by way of the helpers in the rules, and this card decides which
 * of them can be shown. Without a range, the tiles for the latest cycle and the range are left out
 * and a hint stands in the text. Tile draws a single figure.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import HistoryOutlined from '@mui/icons-material/HistoryOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import SwapHorizOutlined from '@mui/icons-material/SwapHorizOutlined';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import type { CyclePeriod } from '../rules/cycle_period.ts';
import {
  averageDays,
  type CycleStatistics,
  formatAverageDays,
  formatCyclePeriodDates,
  latestCycleChange,
  rangeOfDays,
} from '../rules/cycle_statistics.ts';
import { StatisticsCard } from './statistics_card.tsx';
import styles from './summary_card.module.css';

interface SummaryCardProps {
  /** All periods, the newest first. */
  readonly periods: readonly CyclePeriod[];
  readonly statistics: CycleStatistics;
  /**
   * Counts days from all records, not only from the recent window of the feelings card.
   */
  readonly daysWithFeelings: number;
}

/** The card 周期小档案: how long cycles and periods are, in figures. */
export function SummaryCard({ periods, statistics, daysWithFeelings }: SummaryCardProps) {
  const { cycleLengths, periodLengths } = statistics;
  // Is undefined when there are no periods, and the line with the latest dates is then left out.
  const [newest] = periods;
  // Also gives the difference in the text below: from 26 to 30 days is a difference of 4.
  const range = rangeOfDays(cycleLengths);
  // The lengths have the oldest first, the other way round from the periods, so the latest is at
  // the end.
  const latest = cycleLengths.at(-1);
  // Where the last gap was too long to be a cycle, there is no latest one.
  const isLatest = latest !== undefined && newest?.start.isSameDay(latest.date) === true;
  // The change is given only if the last length belongs to the newest period. Otherwise two older
  // cycles would be compared and called the latest; the tile shows a dash in that case.
  const change = isLatest ? changeText(latestCycleChange(statistics)) : null;
  return (
    <StatisticsCard icon={SpaOutlined} title="周期小档案">
      <p className={styles.counts}>
        <span>共 {periods.length} 次经期</span>
        <span>{daysWithFeelings} 天感受记录</span>
      </p>
      {newest && <p>最近一次：{formatCyclePeriodDates(newest)}</p>}
      <dl className={styles.tiles}>
        <Tile
          icon={CalendarMonthOutlined}
          label="平均周期"
          value={formatAverageDays(averageDays(cycleLengths))}
          caption="两次开始的间隔"
          look="cycle"
        />
        <Tile
          icon={WaterDropOutlined}
          label="平均经期"
          value={formatAverageDays(averageDays(periodLengths))}
          caption="每次持续的天数"
          look="period"
        />
        {range && (
          <>
            <Tile
              icon={HistoryOutlined}
              label="最近周期"
              value={isLatest ? `${latest.days} 天` : '—'}
              caption="上两次开始的间隔"
            />
            <Tile
              icon={SwapHorizOutlined}
              label="周期范围"
              value={`${range.least}–${range.most} 天`}
              caption="最短至最长间隔"
            />
          </>
        )}
      </dl>
      <p>
        {range
          ? `最近周期范围 ${range.least}–${range.most} 天 · 相差 ${range.most - range.least} 天`
          : '记录两次开始日期后，可计算实际周期长度。'}
        {change && <br />}
        {change}
      </p>
      <p className={styles.footnote}>平均值和范围根据最近最多 12 次实际记录计算。</p>
    </StatisticsCard>
  );
}

/**
 * The sign goes into the word and the number is shown without it: -3 reads as 减少 3 天, and 3 as 增加
 * 3 天. Zero has its own sentence, as it would otherwise read as an increase of 0 days. Null, with
 * nothing to compare, gives no line.
 */
function changeText(change: number | null): string | null {
  if (change === null) return null;
  if (change === 0) return '最近两次周期长度相同。';
  return `最近周期比上次${change < 0 ? '减少' : '增加'} ${Math.abs(change)} 天。`;
}

interface TileProps {
  readonly icon: SvgIconComponent;
  readonly label: string;
  readonly value: string;
  readonly caption: string;
  /** Shows the tile larger, and in its own colour. */
  readonly look?: 'cycle' | 'period';
}

/**
 * With a look, the tile has two more classes: one for prominence, and one named after the look.
 * Without it, only the plain tile class is set.
 */
function Tile({ icon: Icon, label, value, caption, look }: TileProps) {
  return (
    <div className={look ? `${styles.tile} ${styles.prominent} ${styles[look]}` : styles.tile}>
      <dt>
        <Icon fontSize="inherit" />
        {label}
      </dt>
      <dd>{value}</dd>
      <dd className={styles.caption}>{caption}</dd>
    </div>
  );
}
