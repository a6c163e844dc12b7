/*
 * Draws two heat grids, one of weekdays and one of days of the month, in which a stronger colour
 * means more records. Both use the same grid component and differ in their counts and in how a
 * place is named. Shades are relative to the largest count of the same grid, so they cannot be
 * compared between the two.
 */
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import {
  black,
  type Color,
  contrastRatio,
  cssColor,
  layOver,
  white,
  withOpacity,
} from '../../ui_common/look/color.ts';
import type { TimeDistribution } from './record_stats.ts';
import { StatsSection } from './stats_section.tsx';
import styles from './time_distribution_card.module.css';

interface TimeDistributionCardProps {
  readonly distribution: TimeDistribution;
  readonly color: Color;
}

/**
 * Monday comes first, matching the order of `weekdayCounts`.
 */
const weekdays = ['一', '二', '三', '四', '五', '六', '日'];

/** 时间分布: how many records fall on each weekday and each day of the month. */
export function TimeDistributionCard({ distribution, color }: TimeDistributionCardProps) {
  const { weekdayCounts, dayCounts } = distribution;
  return (
    <StatsSection title="时间分布">
      <HeatGrid
        label="按星期"
        counts={weekdayCounts}
        color={color}
        nameOf={day => ({ short: weekdays[day] ?? '', long: `星期${weekdays[day]}` })}
      />
      <HeatGrid
        label="按日期"
        counts={dayCounts}
        color={color}
        nameOf={day => ({ short: `${day + 1}`, long: `${day + 1}日` })}
      />
    </StatsSection>
  );
}

/** The colour of figures on this ground. They are small, so they need more contrast than `contrastOn` gives. */
function readableOn(heat: Color): Color {
  return contrastRatio(heat, white) >= 4.5 ? white : black;
}

interface HeatGridProps {
  readonly label: string;
  readonly counts: readonly number[];
  readonly color: Color;
  /**
   * Takes a place counted from 0. The short name is also the React key, so it must be unique
   * within a grid.
   */
  readonly nameOf: (place: number) => { readonly short: string; readonly long: string };
}

function HeatGrid({ label, counts, color, nameOf }: HeatGridProps) {
  const { surface } = usePalette();
  // The 1 prevents a division by 0 when there are no records.
  const most = Math.max(...counts, 1);
  return (
    <ul className={styles.grid} aria-label={label}>
      {counts.map((count, place) => {
        const { short, long } = nameOf(place);
        // With a maximum of 8, a count of 4 gets opacity 0.5. The lower limit keeps 1 of 50
        // visible, at 0.06 instead of 0.02. Laying the colour over the surface gives the shade
        // that is really seen, which `readableOn` needs to pick the text colour.
        const heat = layOver(withOpacity(color, Math.max(count / most, 0.06)), surface);
        return (
          <li
            key={short}
            className={styles.cell}
            style={count > 0 ? { background: cssColor(heat), color: cssColor(readableOn(heat)) } : undefined}
            aria-label={`${long}，${count} 次`}
          >
            {short}
            <small>{count > 0 && count}</small>
          </li>
        );
      })}
    </ul>
  );
}
