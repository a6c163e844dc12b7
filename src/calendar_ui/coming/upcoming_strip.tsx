import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import { type CSSProperties, memo, useContext, useRef } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { blendUntilContrast } from '../../ui_common/look/contrast.ts';
import { useScrollEdges } from '../../ui_common/segments/use_scroll_edges.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { EntryIcon, leadingIcon } from '../day/item_icons.tsx';
import { upcomingLabel } from '../day/item_labels.ts';
import { ItemTick, ItemTitle, OpenItemButton } from '../day/row_parts.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import { UpcomingItemsState, upcomingDateText } from './upcoming_items.ts';
import { upcomingPageKey } from './upcoming_page_key.ts';
import styles from './upcoming_strip.module.css';

const [dayCount, mostChips, emptyText] = [30, 5, '暂无即将到来的事件'];

/** What comes first in the next days, in a row for cards. */
export function UpcomingStrip({ cardMode = false }: { readonly cardMode?: boolean | undefined }) {
  const services = useContext(ServicesContext);
  const state = useViewState(UpcomingItemsState, { services, dayCount });
  const { hasBefore, hasAfter, watch } = useScrollEdges();
  const chips = useRef<HTMLUListElement>(null);
  const entries = state.entries.slice(0, mostChips);

  if (entries.length === 0) {
    return <EmptyState look={cardMode ? 'line' : 'section'} icon={EventNoteOutlined} text={emptyText} />;
  }
  const scroll = (left: number) => chips.current?.parentElement?.scrollBy({ left, behavior: 'smooth' });
  return (
    <CardShell className={cardMode ? styles.card : styles.strip}>
      <button
        type="button"
        className={styles.arrow}
        aria-label="向前"
        disabled={!hasBefore}
        onClick={() => scroll(-150)}
      >
        <ChevronLeftRounded />
      </button>
      <div ref={watch} className={styles.scroller}>
        <ul ref={chips} className={styles.chips}>
          {entries.map(entry => (
            <UpcomingChip key={entry.id} entry={entry} daysAway={state.daysAway(entry)} />
          ))}
          <li>
            <button
              type="button"
              className={styles.more}
              onClick={() => services.get(pageOpenerKey).open(upcomingPageKey)}
            >
              <ChevronRightRounded />
              更多
            </button>
          </li>
        </ul>
      </div>
      <button
        type="button"
        className={styles.arrow}
        aria-label="向后"
        disabled={!hasAfter}
        onClick={() => scroll(150)}
      >
        <ChevronRightRounded />
      </button>
    </CardShell>
  );
}

interface UpcomingChipProps {
  readonly entry: ViewEntry;
  readonly daysAway: number;
}

const UpcomingChip = memo(function UpcomingChip({ entry, daysAway }: UpcomingChipProps) {
  const palette = usePalette();
  const color = useItemColor(entry.color);
  const readable = cssColor(blendUntilContrast(palette, color, palette.surface));
  const Icon = leadingIcon(entry);
  return (
    <li className={styles.chip} style={{ '--own': cssColor(color) } as CSSProperties}>
      <span className={styles.line}>
        {entry.kind === 'todo' ? (
          <ItemTick entry={entry} size={18} />
        ) : Icon ? (
          <EntryIcon entry={entry} Icon={Icon} size={14} className={styles.icon} />
        ) : (
          <span className={styles.dot} />
        )}
        <PillBadge text={upcomingLabel(entry)} color={color} />
        <span className={styles.day} style={daysAway > 1 ? {} : { color: readable }}>
          {relativeDayWord(daysAway)}
        </span>
      </span>
      <OpenItemButton entry={entry}>
        <ItemTitle entry={entry} className={styles.title} />
        <span className={styles.date}>{upcomingDateText(entry)}</span>
      </OpenItemButton>
    </li>
  );
});
