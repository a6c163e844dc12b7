/*
 * Draws the items of one day as single lines for a small popup. The calendars singled out on the
 * page go in as categoryIds, DayItemsState turns them and the date into entries, and each entry
 * becomes a memoised row with its time, tick or icon, and a button that opens it. An empty day
 * gets a notice instead, which can offer to create an event and to show hidden calendars again.
 */
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { type CSSProperties, memo, useContext, useId } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { barColours } from '../../month_grid/cell/bar_colours.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { RowList } from '../../ui_common/lists/row_list.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import styles from './day_event_list.module.css';
import { type DayItemsInput, type DayItemsProps, DayItemsState } from './day_items.ts';
import { EntryIcon, leadingIcon } from './item_icons.tsx';
import { ItemTick, ItemTitle, OpenItemButton } from './row_parts.tsx';
import { useDrawnCount } from './use_drawn_count.tsx';
import { useItemColor } from './use_item_color.tsx';

interface DayEventListProps extends DayItemsProps {
  /** Whether an empty day offers to create something. */
  readonly canCreate?: boolean;
}

/** The items of a day for its small popup, out of the calendars that the page around it shows. */
export function ShownDayEvents(props: Omit<DayEventListProps, 'categoryIds'>) {
  const pages = useService(calendarPagesKey);
  // The set is read from the pages, with the category filter as the notifier to follow. When
  // nothing is singled out, the day takes the items of all shown calendars.
  const categoryIds = useNotifier(useService(categoryFilterKey), () => pages.singledOut);
  return <DayEventList {...props} categoryIds={categoryIds} />;
}

/** Everything on one day, a line for each. */
export function DayEventList({ date, categoryIds, canCreate = true }: DayEventListProps) {
  const services = useContext(ServicesContext);
  const input: DayItemsInput = { services, date, categoryIds };
  const day = useViewState(DayItemsState, input);
  const { entries, props } = day;
  const { drawnCount, watchEnd } = useDrawnCount(props.date.epochDay);
  if (entries.length === 0) {
    const create = {
      label: '新建日程',
      // The editor is looked up on the press, not while drawing, and starts with the date that
      // this list was given.
      run: () => services.get(itemEditorKey).showEventEditor({ start: date }),
    };
    return (
      <EmptyState
        look="section"
        icon={EventAvailableRounded}
        text="这一天很空闲哦~"
        action={canCreate ? create : undefined}
        {...day.hiddenItems}
      />
    );
  }
  return (
    <RowList className={styles.list}>
      {entries.slice(0, drawnCount).map(entry => (
        <DayEventRow key={entry.id} entry={entry} listDate={props.date} />
      ))}
      {drawnCount < entries.length && <li ref={watchEnd} aria-hidden />}
    </RowList>
  );
}

interface DayEventRowProps {
  readonly entry: ViewEntry;
  readonly listDate: DateTime;
}

/**
 * Memo compares entry and listDate by identity, so a row is skipped only while both are the same
 * objects. A change that reaches its hooks still redraws it.
 */
const DayEventRow = memo(function DayEventRow({ entry, listDate }: DayEventRowProps) {
  const timeId = useId();
  const palette = usePalette();
  const own = cssColor(useItemColor(entry.color));
  const { start, end, allDay, kind } = entry;
  // False for all-day items and for those that began on another day: an event from 22:00 on the
  // 5th to 09:00 on the 6th has no time in the list of the 6th. The button is then not described
  // by a time either.
  const time = !allDay && start.isSameDay(listDate) && clockText(start);
  const LeadingIcon = leadingIcon(entry);
  // A missing end counts as the start, so such an item lasts only if it is all-day. An end at
  // 00:00 of the next day is already another day and makes the item lasting.
  const isLasting = allDay || !(end ?? start).isSameDay(start);
  const { fill, content } = barColours(entry.color, {
    mode: 'soft',
    palette,
    filled: true,
    emphasised: true,
  });
  // Only lasting items get a background, and only if there is a fill. The null that content may
  // hold becomes undefined, for which React sets no text colour.
  const tint = isLasting && fill ? { background: fill, color: content ?? undefined } : {};
  return (
    <li
      className={styles.row}
      style={{ ...tint, ...({ '--own': own } as CSSProperties) }}
      data-row={entry.id}
    >
      {!allDay && <span className={styles.bar} />}
      {time && (
        <span id={timeId} className={styles.time}>
          {time}
        </span>
      )}
      {kind === 'todo' && <ItemTick entry={entry} size={16} />}
      {LeadingIcon && <EntryIcon entry={entry} Icon={LeadingIcon} size={14} className={styles.kind} />}
      <OpenItemButton
        entry={entry}
        day={listDate}
        describedBy={time ? timeId : undefined}
        className={styles.body}
      >
        <ItemTitle entry={entry} className={styles.title} />
      </OpenItemButton>
    </li>
  );
});
