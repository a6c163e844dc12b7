import CheckRounded from '@mui/icons-material/CheckRounded';
import { type UIEvent, useLayoutEffect, useRef, useState } from 'react';
import type { TimeZonePickerState } from './time_zone_picker.ts';
import styles from './zone_list.module.css';

interface ZoneListProps {
  readonly id: string;
  readonly label: string;
  readonly picker: TimeZonePickerState;
}

/** How many rows are drawn: more than a panel shows, so that a short way of scrolling draws nothing. */
const rowsDrawn = 24;

/** The list of zones. It draws the rows in sight and some around them. */
export function ZoneList({ id, label, picker }: ZoneListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [firstRow, setFirstRow] = useState(0);
  const { matches, active } = picker;

  useLayoutEffect(() => {
    if (!list.current || active < 0) return;
    const { scrollTop, clientHeight } = list.current;
    const height = rowHeight(list.current, matches.length);
    const lowest = (active + 1) * height - clientHeight;
    list.current.scrollTop = Math.max(Math.min(scrollTop, active * height), lowest);
  }, [active, matches]);

  function follow({ currentTarget }: UIEvent<HTMLElement>): void {
    const row = Math.floor(currentTarget.scrollTop / rowHeight(currentTarget, matches.length));
    if (row < firstRow + 4 || row > firstRow + 12) setFirstRow(Math.max(row - 8, 0));
  }

  const rows = matches.slice(firstRow, firstRow + rowsDrawn).map((_, index) => firstRow + index);
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label={label}
      className={styles.list}
      onScroll={follow}
      onTouchMove={hideKeyboard}
    >
      <div role="presentation" style={{ height: `${matches.length * 3.5}rem` }}>
        {rows.map(index => (
          <ZoneRow key={index} id={`${id}-${index}`} index={index} picker={picker} />
        ))}
      </div>
    </div>
  );
}

/** Hides a phone's keyboard: whoever drags the list wants to see it. */
function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}

function rowHeight(list: HTMLElement, count: number): number {
  return (list.firstElementChild?.clientHeight ?? 0) / count || 1;
}

interface ZoneRowProps {
  readonly id: string;
  readonly index: number;
  readonly picker: TimeZonePickerState;
}

function ZoneRow({ id, index, picker }: ZoneRowProps) {
  const zone = picker.zoneAt(index);
  if (!zone) return null;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the search field has the focus for all of them.
    // biome-ignore lint/a11y/useKeyWithClickEvents: so it has the keys.
    <div
      id={id}
      role="option"
      aria-selected={zone.isCurrent}
      aria-setsize={picker.matches.length}
      aria-posinset={index + 1}
      className={index === picker.active ? `${styles.row} ${styles.active}` : styles.row}
      style={{ top: `${index * 3.5}rem` }}
      onClick={() => picker.choose(zone.id)}
    >
      <span className={styles.names}>
        <span>{zone.title}</span>
        <small>{zone.subtitle}</small>
      </span>
      <span className={styles.offset}>
        {zone.offsetText}
        {zone.isDaylight && <small>夏令时</small>}
      </span>
      {zone.isCurrent && <CheckRounded />}
    </div>
  );
}
