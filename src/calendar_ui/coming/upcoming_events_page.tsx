import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import { memo, useContext } from 'react';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { upcomingLabel } from '../day/item_labels.ts';
import { ItemTick, ItemTitle, OpenItemButton } from '../day/row_parts.tsx';
import { useDrawnCount } from '../day/use_drawn_count.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import styles from './upcoming_events_page.module.css';
import { UpcomingItemsState, upcomingDateText } from './upcoming_items.ts';

const dayCount = 60;

/** 近期事件: all that the next two months bring. */
export function UpcomingEventsPage() {
  const services = useContext(ServicesContext);
  const state = useViewState(UpcomingItemsState, { services, dayCount });
  const { entries } = state;
  const { drawnCount, watchEnd } = useDrawnCount(null);
  if (entries.length === 0) {
    const create = { label: '新建事件', run: () => services.get(itemEditorKey).showEventEditor() };
    const text = `未来 ${dayCount} 天暂无事件`;
    return <EmptyState icon={EventAvailableRounded} text={text} action={create} {...state.hiddenItems} />;
  }
  return (
    <>
      <ul className={styles.list}>
        {entries.slice(0, drawnCount).map(entry => (
          <UpcomingRow key={entry.id} entry={entry} daysAway={state.daysAway(entry)} />
        ))}
      </ul>
      {drawnCount < entries.length && <div ref={watchEnd} />}
    </>
  );
}

interface UpcomingRowProps {
  readonly entry: ViewEntry;
  readonly daysAway: number;
}

const UpcomingRow = memo(function UpcomingRow({ entry, daysAway }: UpcomingRowProps) {
  const color = useItemColor(entry.color);
  return (
    <li className={styles.row}>
      {entry.kind === 'todo' ? (
        <ItemTick entry={entry} />
      ) : (
        <span className={styles.dot} style={{ background: cssColor(color) }} />
      )}
      <OpenItemButton entry={entry} className={styles.body}>
        <span className={styles.line}>
          <ItemTitle entry={entry} className={styles.title} />
          <PillBadge text={relativeDayWord(daysAway)} color={daysAway < 2 ? color : undefined} />
        </span>
        <span className={styles.line}>
          <PillBadge text={upcomingLabel(entry)} color={color} />
          <span className={styles.date}>{upcomingDateText(entry)}</span>
        </span>
      </OpenItemButton>
    </li>
  );
});
