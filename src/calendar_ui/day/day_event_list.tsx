import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { type CSSProperties, memo, useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { barColours } from '../../month_grid/cell/bar_colours.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './day_event_list.module.css';
import { type DayItemsInput, type DayItemsProps, DayItemsState } from './day_items.ts';
import { EntryIcon, leadingIcon } from './item_icons.tsx';
import { ItemTick, ItemTitle, OpenItemButton } from './row_parts.tsx';
import { useDrawnCount } from './use_drawn_count.tsx';
import { useItemColor } from './use_item_color.tsx';

/** Of the calendars that are shown: for the small popup of a day. */
export function ShownDayEvents({ date }: Pick<DayItemsProps, 'date'>) {
  const categoryIds = useNotifier(useService(categoryFilterKey));
  return <DayEventList date={date} categoryIds={categoryIds} />;
}

/** Everything on one day, a line for each. */
export function DayEventList({ date, categoryIds }: DayItemsProps) {
  const services = useContext(ServicesContext);
  const input: DayItemsInput = { services, date, categoryIds };
  const { entries, props } = useViewState(DayItemsState, input);
  const { drawnCount, watchEnd } = useDrawnCount(props.date.epochDay);
  if (entries.length === 0) {
    const create = {
      label: '新建日程',
      run: () => services.get(itemEditorKey).showEventEditor({ start: date }),
    };
    return <EmptyState look="section" icon={EventAvailableRounded} text="这一天很空闲哦~" action={create} />;
  }
  return (
    <ul className={styles.list}>
      {entries.slice(0, drawnCount).map(entry => (
        <DayEventRow key={entry.id} entry={entry} listDate={props.date} />
      ))}
      {drawnCount < entries.length && <li ref={watchEnd} aria-hidden />}
    </ul>
  );
}

interface DayEventRowProps {
  readonly entry: ViewEntry;
  readonly listDate: DateTime;
}

const DayEventRow = memo(function DayEventRow({ entry, listDate }: DayEventRowProps) {
  const palette = usePalette();
  const own = cssColor(useItemColor(entry.color));
  const { start, end, allDay, kind } = entry;
  const LeadingIcon = leadingIcon(entry);
  const isLasting = allDay || !(end ?? start).isSameDay(start);
  const { fill, content } = barColours(entry.color, {
    mode: 'soft',
    palette,
    filled: true,
    emphasised: true,
  });
  const tint = isLasting && fill ? { background: fill, color: content ?? undefined } : {};
  return (
    <li className={styles.row} style={{ ...tint, ...({ '--own': own } as CSSProperties) }}>
      {!allDay && <span className={styles.bar} />}
      {!allDay && start.isSameDay(listDate) && <span className={styles.time}>{clockText(start)}</span>}
      {kind === 'todo' && <ItemTick entry={entry} size={16} />}
      {LeadingIcon && <EntryIcon entry={entry} Icon={LeadingIcon} size={14} className={styles.kind} />}
      <OpenItemButton entry={entry} day={listDate} className={styles.body}>
        <ItemTitle entry={entry} className={styles.title} />
      </OpenItemButton>
    </li>
  );
});
