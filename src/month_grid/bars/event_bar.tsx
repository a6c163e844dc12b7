import { type CSSProperties, type MouseEvent, memo } from 'react';
import type { CalendarEventColorMode } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { barColours } from '../cell/bar_colours.ts';
import type { MonthPageActions } from '../grid/month_page_options.ts';
import { iconOf, RecordBarIcon } from './bar_icon.tsx';
import { barLabel } from './bar_texts.ts';
import styles from './event_bar.module.css';
import { lastsDays, type PlacedBar } from './placed_bar.ts';

interface EventBarProps extends PlacedBar {
  /** The day on which this part of the bar begins, by its `epochDay`. */
  readonly day: number;
  /** The texts, cut to what fits. */
  readonly title: string;
  readonly time: string;
  readonly hasIcon: boolean;
  readonly isCompact: boolean;
  /** Whether the title stays in sight while the bar scrolls sideways. */
  readonly keepsTitleInSight: boolean;
  readonly colorMode: CalendarEventColorMode;
  /** Whether the bar is pale, since the item is over. */
  readonly isDimmed: boolean;
  /** Whether the user was just led to this item. */
  readonly isHighlighted: boolean;
  readonly onPressed?: MonthPageActions['onItemPressed'];
}

/**
 * A bar of the month. It is a single element where it can be: a month has hundreds. Draws again only when something
 * about this very bar has changed.
 */
export const EventBar = memo(function EventBar(props: EventBarProps) {
  const { entry, column, dayCount, lane, laneSpan, beginsEarlier, endsLater, isCompact } = props;
  const { isDimmed, isHighlighted, onPressed } = props;
  const palette = usePalette();
  const isLasting = lastsDays(props);
  const isFilled = isCompact || entry.allDay || isLasting;
  const { fill, tint, content } = barColours(entry.color, {
    // What is done steps back, also among strong colours.
    mode: entry.completed ? 'soft' : props.colorMode,
    palette,
    filled: isFilled,
    emphasised: isCompact || entry.completed,
  });
  const onHighlight = isHighlighted ? 'var(--cv-on-accent-fill)' : null;
  const textColor = onHighlight ?? (entry.completed ? 'var(--cv-muted)' : (content ?? undefined));
  const ownColor = onHighlight ?? (entry.color === null ? undefined : cssColor(entry.color));
  const Icon = props.hasIcon ? iconOf(entry) : null;
  const iconLook = { className: styles.icon, style: textColor ? undefined : { color: ownColor } };
  let names = `${styles.bar}`;
  if (!isFilled && !isHighlighted) names += ` ${styles.plain}`;
  if (!isFilled && !Icon) names += ` ${styles.dotted}`;
  if (isCompact && !isLasting) names += ` ${styles.narrow}`;
  if (laneSpan > 1) names += ` ${styles.tall}`;
  if (beginsEarlier) names += ` ${styles.beginsEarlier}`;
  if (endsLater) names += ` ${styles.endsLater}`;
  if (isDimmed) names += ` ${styles.dimmed}`;
  if (onPressed) names += ` ${styles.pressable}`;
  const style = {
    gridArea: `${lane + 1} / ${column + 1} / span ${laneSpan} / span ${dayCount}`,
    // Opaque, so that the lines between the days end at the bar.
    '--fill': isFilled && fill ? `linear-gradient(${fill} 0 0), var(--cv-overlay)` : undefined,
    '--tint': onPressed && tint,
    color: textColor,
    '--own': isFilled ? undefined : ownColor,
    ...(isHighlighted && { '--fill': 'var(--cv-accent-fill)', '--tint': 'var(--cv-accent-fill-hover)' }),
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard finds it in the list of its day.
    <li
      className={names}
      style={style as CSSProperties}
      aria-label={barLabel(entry)}
      data-item={entry.id}
      data-time={props.time || undefined}
      onClick={onPressed && (event => onPressed(entry, event.currentTarget, pressedDay(props, event)))}
    >
      {Icon &&
        (onPressed && entry.kind === 'todo' ? (
          <TodoCompletionToggle
            todoId={entry.id}
            showsDay
            completedFallback={entry.completed}
            iconSize={12}
            tabIndex={-1}
          />
        ) : entry.categoryId === 'default_category_record' ? (
          <RecordBarIcon itemId={entry.id} {...iconLook} />
        ) : (
          <Icon {...iconLook} />
        ))}
      {props.keepsTitleInSight && isLasting ? (
        <span className={styles.inSight}>{props.title}</span>
      ) : (
        props.title
      )}
    </li>
  );
});

/** The day on which a bar was pressed, which may lie over several. */
function pressedDay({ day, dayCount }: EventBarProps, { clientX, currentTarget }: MouseEvent): DateTime {
  const { left, width } = currentTarget.getBoundingClientRect();
  const daysBefore = Math.floor((dayCount * (clientX - left)) / width);
  return DateTime.ofEpochDay(day + Math.min(Math.max(daysBefore, 0), dayCount - 1));
}
