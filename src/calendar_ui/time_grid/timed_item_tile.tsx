import { type CSSProperties, memo } from 'react';
import type { CalendarEventColorMode } from '../../app_state/enumerations.ts';
import { clockText, formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { barLabel } from '../../month_grid/bars/bar_texts.ts';
import { barColours } from '../../month_grid/cell/bar_colours.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import styles from './timed_item_tile.module.css';
import { minutesPerDay, type TilePlace, type TimedTile } from './timed_tiles.ts';

const place =
  'M12 2c4.2 0 8 3.22 8 8.2 0 3.32-2.67 7.25-8 11.8-5.33-4.55-8-8.48-8-11.8C4 5.22 7.8 2 12 2M12 12c1.1 0 2-.9 2-2s-.9-2-2-2-2 .9-2 2 .9 2 2 2';
const clock =
  'M12 2a10 10 0 1 0 0 20a10 10 0 0 0 0-20m0 2a8 8 0 1 1 0 16a8 8 0 0 1 0-16M11 7v6l5 3l1-1.6l-4.2-2.5V7z';
const notes = 'M3 6h18v2H3zM3 11h18v2H3zM3 16h12v2H3z';

interface TimedItemTileProps extends TimedTile {
  /** How much the width has room for: only the title, also the start, or the start and the end. */
  readonly room: 'tiny' | 'narrow' | 'wide';
  /** Whether a line that is cut ends with dots. */
  readonly hasDots: boolean;
  /** Whether a clock stands before the time. */
  readonly hasClock: boolean;
  /** Whether the tile has only one line. */
  readonly isLow: boolean;
  readonly palette: AppPalette;
  readonly colorMode: CalendarEventColorMode;
  /** Whether the item is over, and its tile fainter. */
  readonly isDimmed: boolean;
  /** Whether the user was just led to the item. */
  readonly isHighlighted: boolean;
  /** What the user wants to read below the title. */
  readonly showsDescription: boolean;
  readonly showsLocation: boolean;
  readonly showsTime: boolean;
  readonly onPressed?: ((item: ViewEntry, tile: Anchor) => void) | undefined;
}

/**
 * The part of an item that lies on one day. A busy week has hundreds of tiles, so each is drawn again only for a change
 * of its own.
 */
export const TimedItemTile = memo(function TimedItemTile(props: TimedItemTileProps) {
  const { entry, room, beginsEarlier, endsLater, isDimmed, isHighlighted, palette, colorMode, onPressed } =
    props;
  const { title, description, location, completed, color } = entry;
  const { ground, tint, content } = barColours(color, {
    // What is done is paler, also among strong colours.
    mode: completed ? 'soft' : colorMode,
    palette,
    filled: true,
    emphasised: true,
  });
  const style = {
    ...tileStyle(props),
    '--fill': isHighlighted ? 'var(--cv-accent-fill)' : ground,
    '--tint': isHighlighted ? 'var(--cv-accent-fill-hover)' : tint,
    '--own': color === null ? 'var(--cv-muted)' : cssColor(color),
    color: isHighlighted ? 'var(--cv-on-accent-fill)' : completed ? 'var(--cv-muted)' : content,
  };
  let names = `${styles.tile}`;
  if (beginsEarlier) names += ` ${styles.beginsEarlier}`;
  if (endsLater) names += ` ${styles.endsLater}`;
  if (room === 'tiny') names += ` ${styles.tiny}`;
  if (props.hasDots) names += ` ${styles.dots}`;
  if (props.isLow) names += ` ${styles.low}`;
  if (isDimmed) names += ` ${styles.dimmed}`;
  if (onPressed) names += ` ${styles.pressable}`;
  const isLasting = beginsEarlier || endsLater;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard finds it in the list of its day.
    <li
      className={names}
      style={style as CSSProperties}
      aria-label={barLabel(entry)}
      data-item={entry.id}
      onClick={onPressed && (event => onPressed(entry, event.currentTarget))}
    >
      <div className={styles.texts}>
        {entry.kind === 'todo' && (
          <TodoCompletionToggle
            todoId={entry.id}
            showsDay
            completedFallback={completed}
            iconSize={12}
            tabIndex={-1}
          />
        )}
        <span className={completed ? styles.done : styles.title}>
          {isLasting && !beginsEarlier && `${clockText(entry.start)} `}
          {title}
        </span>
        {room !== 'tiny' && props.showsDescription && description && (
          <span className={`${styles.more} ${styles.lines}`}>
            <SmallIcon path={notes} />
            {description}
          </span>
        )}
        {room !== 'tiny' && props.showsLocation && location && (
          <span className={styles.more}>
            <SmallIcon path={place} />
            {location}
          </span>
        )}
        {room !== 'tiny' && props.showsTime && (
          <time className={styles.more}>
            {props.hasClock && <SmallIcon path={clock} />}
            {timeText(props, room === 'narrow')}
          </time>
        )}
      </div>
    </li>
  );
});

/** The time of a tile. On the second day of a night only the end is of interest. */
function timeText({ entry: { start, end }, beginsEarlier }: TimedTile, isShort: boolean): string {
  if (beginsEarlier && end) return `至${clockText(end)}`;
  return isShort ? clockText(start) : formatTimeRange(start, end, '–');
}

/** An icon as plain SVG: the component for icons would cost more than the rest of the tile. */
function SmallIcon({ path }: { readonly path: string }) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" fill="currentcolor">
      <path d={path} />
    </svg>
  );
}

/**
 * Places a tile within the column of its day. The styles are shares of the column's height, so that they stay as they
 * are when that changes.
 */
export function tileStyle({ from, minutes, lane, laneSpan, laneCount }: TilePlace): CSSProperties {
  return {
    top: `${(100 * from) / minutesPerDay}%`,
    height: `calc(${(100 * minutes) / minutesPerDay}% - 1px)`,
    left: `calc(${(100 * lane) / laneCount}% + 1px)`,
    width: `calc(${(100 * laneSpan) / laneCount}% - 2px)`,
  };
}
