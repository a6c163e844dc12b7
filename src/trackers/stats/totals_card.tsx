/*
 * Shows the key figures of the filtered records as large figures and small tiles. Which ones
 * appear depends on whether the records carry numbers and whether those numbers are states.
 * Figures and tiles both pass through `Measured`, which decides where the unit goes. The age of
 * the newest record is a component of its own, because it changes with time even when the records
 * do not.
 */
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import LocalFireDepartmentRounded from '@mui/icons-material/LocalFireDepartmentRounded';
import TrendingUpRounded from '@mui/icons-material/TrendingUpRounded';
import type { ReactNode } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { FittingFigure } from '../detail/overview/fitting_figure.tsx';
import { numbersText } from '../figures/record_number.ts';
import { lastTrackedLabel, type NumberStats } from './record_stats.ts';
import { formatValueFigure, withUnit } from './stat_figures.ts';
import { StatsSection } from './stats_section.tsx';
import styles from './totals_card.module.css';
import type { TrackerStatsState } from './tracker_stats.ts';

/** 概览: what the chosen records add up to. Draws nothing without records. */
export function TotalsCard({ stats }: { readonly stats: TrackerStatsState }) {
  const { filtered, numbers, numberStats, streak, isStreakOver, unitLabel: unit } = stats;
  // The records come newest first, so the first one is also the newest. If there is none, the card
  // is left out.
  const [newest] = filtered;
  if (!newest) return null;
  // The figure looks idle when the streak is 0 or has ended. An ended streak is still shown with
  // its length, but labelled as the previous one.
  const streakFigure = {
    className: streak === 0 || isStreakOver ? styles.idle : styles.burning,
    label: isStreakOver ? '上次连续天数' : '连续天数',
    value: `${streak}`,
    unit: '天',
  };
  // Picks the same figure, such as the mean, from each entry of `numberStats` and has them written
  // as one text, so records with more than one number still fill a single tile.
  const figure = (name: keyof NumberStats) =>
    numbersText(
      numberStats.map(ofNumber => ofNumber[name]),
      formatValueFigure,
    );
  const count = <BigFigure label="累计次数" value={`${filtered.length}`} unit="次" />;
  // For states the mean leads, the latest value gets a tile and no sum is shown. For other numbers
  // the sum leads and the mean moves to the tile. Without numbers there is just the count and the
  // streak.
  return (
    <StatsSection title="概览">
      <dl className={styles.figures}>
        {numberStats.length === 0 ? (
          <>
            {count}
            <BigFigure {...streakFigure} />
          </>
        ) : (
          <>
            {numbers?.areStates ? (
              <BigFigure label="均值" value={figure('mean')} unit={unit} />
            ) : (
              <BigFigure label={`累计${unit || '数值'}`} value={figure('sum')} unit={unit} />
            )}
            {count}
            {numbers?.areStates ? (
              <Tile icon={<TrendingUpRounded />} label="最近" value={figure('latest')} unit={unit} />
            ) : (
              <Tile icon={<TrendingUpRounded />} label="均值" value={figure('mean')} unit={unit} />
            )}
            <Tile icon={<ArrowUpwardRounded />} label="最大" value={figure('max')} unit={unit} />
            <Tile icon={<ArrowDownwardRounded />} label="最小" value={figure('min')} unit={unit} />
          </>
        )}
        <Tile
          {...streakFigure}
          icon={isStreakOver ? <EventAvailableRounded /> : <LocalFireDepartmentRounded />}
        />
        <LastTracked newest={newest} />
      </dl>
    </StatsSection>
  );
}

/** Tells how long ago the newest record was made, and goes on with the clock. */
function LastTracked({ newest }: { readonly newest: TrackerRecord }) {
  // These hooks cannot move up into `TotalsCard`, which returns early without records, as React
  // needs the same hooks in each render. The label is worked out in a callback that reads
  // `clock.now` afresh, so a tick of the minutes can move it on from 59 分钟前 to 1 小时前.
  const { clock } = useService(deviceKey);
  const age = useNotifier(useService(tickerKey).minutes, () => lastTrackedLabel(newest, clock.now));
  return <Tile icon={<AccessTimeRounded />} label="最近追踪" value={age} unit="" />;
}

interface FigureProps {
  readonly label: string;
  readonly value: string;
  readonly unit: string;
  /**
   * Undefined is allowed because class names looked up in a CSS module may be typed that way. The
   * default of an empty string then keeps the word "undefined" out of the class list.
   */
  readonly className?: string | undefined;
}

function BigFigure({ label, value, unit, className = '' }: FigureProps) {
  return (
    <div className={`${styles.big} ${className}`}>
      <dt>{label}</dt>
      <dd>
        <Measured value={value} unit={unit} />
      </dd>
    </div>
  );
}

function Tile({ icon, label, value, unit, className = '' }: FigureProps & { readonly icon: ReactNode }) {
  return (
    <div className={`${styles.tile} ${className}`}>
      {icon}
      <dt>{label}</dt>
      <dd>
        <Measured value={value} unit={unit} isEven />
      </dd>
    </div>
  );
}

/**
 * The longest unit that stands beside its value. In one line, a longer one would leave the figure too small to read.
 */
const longestBeside = 5;

interface MeasuredProps extends Pick<FigureProps, 'value' | 'unit'> {
  /** Whether the unit is as large as the value. */
  readonly isEven?: boolean;
}

/**
 * A unit of up to five characters, such as kg, stays on the line of its value; ml/min has six and
 * moves below. With `isEven`, value and unit are fitted as one text, "70.5 kg", and so get the
 * same size. Otherwise the unit is passed separately.
 */
function Measured({ value, unit, isEven = false }: MeasuredProps) {
  if (unit.length <= longestBeside) {
    if (isEven) return <FittingFigure value={withUnit(value, unit)} />;
    return <FittingFigure value={value} unit={` ${unit}`} />;
  }
  // Value and unit are fitted apart here, so a long unit does not shrink the number.
  return (
    <>
      <FittingFigure value={value} />
      <span className={styles.unit}>
        <FittingFigure value={unit} />
      </span>
    </>
  );
}
