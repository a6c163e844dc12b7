import { memo } from 'react';
import type { CalendarEventColorMode } from '../../app_state/enumerations.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { barColours } from '../cell/bar_colours.ts';
import { iconOf } from './bar_icon.tsx';
import { lastsDays, type PlacedBar } from './bar_layout.ts';
import { barLabel, barTexts } from './bar_texts.ts';
import styles from './event_bar.module.css';

interface EventBarProps extends PlacedBar {
  readonly isCompact: boolean;
  readonly colorMode: CalendarEventColorMode;
  /** For what is over. */
  readonly isDimmed: boolean;
}

/** Draws again only when something about this very bar has changed. */
export const EventBar = memo(function EventBar({ isCompact, colorMode, isDimmed, ...bar }: EventBarProps) {
  const { entry, column, dayCount, lane, laneSpan, beginsEarlier, endsLater } = bar;
  const palette = usePalette();
  const { title, time } = barTexts(bar);
  const isLasting = lastsDays(bar);
  const isFilled = isCompact || entry.allDay || isLasting;
  const { fill, content } = barColours(entry.color, {
    // What is done steps back, also among strong colours.
    mode: entry.completed ? 'soft' : colorMode,
    palette,
    filled: isFilled,
    emphasised: isCompact || entry.completed,
  });
  const textColor = entry.completed ? 'var(--cv-muted)' : (content ?? undefined);
  const ownColor = entry.color === null ? undefined : cssColor(entry.color);
  const Icon = iconOf(entry);
  const names = [
    styles.bar,
    isFilled ? '' : styles.plain,
    isCompact && dayCount === 1 ? styles.narrow : '',
    laneSpan > 1 ? styles.tall : '',
    beginsEarlier ? styles.beginsEarlier : '',
    endsLater ? styles.endsLater : '',
    isDimmed ? styles.dimmed : '',
  ];
  return (
    <li
      className={names.join(' ')}
      style={{
        gridArea: `${lane + 1} / ${column + 1} / span ${laneSpan} / span ${dayCount}`,
        // Opaque, so that the lines between the days end at the bar.
        background: isFilled && fill ? `linear-gradient(${fill} 0 0), var(--cv-surface)` : undefined,
        color: textColor,
      }}
      aria-label={barLabel(entry)}
    >
      <span className={styles.title}>
        {Icon && <Icon className={styles.icon} style={{ color: textColor ?? ownColor }} />}
        {!Icon && !isFilled && <span className={styles.dot} style={{ background: ownColor }} />}
        {title}
      </span>
      {time && !(isCompact && isLasting) && <span className={styles.time}>{time}</span>}
    </li>
  );
});
