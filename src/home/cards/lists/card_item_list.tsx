import StarRounded from '@mui/icons-material/StarRounded';
import type { ComponentProps, CSSProperties, Ref } from 'react';
import { ItemTick } from '../../../calendar_ui/day/row_parts.tsx';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { PillBadge } from '../../../ui_common/cards/pill_badge.tsx';
import { usePalette } from '../../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { TitledTooltip } from '../../../ui_common/rows/titled_tooltip.tsx';
import type { CardSize } from '../../boards/card_size.ts';
import type { SummaryRow } from '../../rows/summary_row.ts';
import type { CardActions } from '../card_props.ts';
import styles from './card_item_list.module.css';
import { CardRoom } from './card_room.tsx';
import { inertWhileCutOff } from './inert_while_cut_off.tsx';

interface CardItemListProps {
  readonly rows: readonly SummaryRow[];
  readonly size: CardSize;
  /** What the card shows when there are no rows. */
  readonly empty: ComponentProps<typeof EmptyState>;
  readonly actions: CardActions | null;
  /** Whether to put more rows into the same room, as 月历 does. */
  readonly isCompact?: boolean | undefined;
  /** The `ref` of the `ul`. */
  readonly listRef?: Ref<HTMLUListElement> | undefined;
}

/** The most rows to draw, more than a card of that size has room for. */
const mostRows: Readonly<Record<CardSize, number>> = { small: 4, medium: 4, large: 12, extraLarge: 24 };

/** Rows on a card, as many as there is room for. */
export function CardItemList(props: CardItemListProps) {
  const { rows, size, empty, actions, isCompact = false, listRef } = props;
  return (
    <CardRoom actions={actions}>
      {rows.length === 0 ? (
        <EmptyState {...empty} look={isCompact ? 'section' : 'page'} isQuiet />
      ) : (
        <ul ref={listRef} className={`${styles.list} ${isCompact ? styles.compact : ''}`}>
          {rowsWithRoom(rows, mostRows[size]).map(row => (
            <ItemRow key={row.key} row={row} isSmall={size === 'small'} actions={actions} />
          ))}
        </ul>
      )}
    </CardRoom>
  );
}

/** The first rows, in their order. Where there are too many, routine ones give way. */
function rowsWithRoom(rows: readonly SummaryRow[], count: number): readonly SummaryRow[] {
  const first = rows.toSorted((a, b) => Number(a.isRoutine ?? false) - Number(b.isRoutine ?? false));
  const shown = new Set(first.slice(0, count));
  return rows.filter(row => shown.has(row));
}

interface ItemRowProps extends Pick<CardItemListProps, 'actions'> {
  readonly row: SummaryRow;
  readonly isSmall: boolean;
}

function ItemRow({ row, isSmall, actions }: ItemRowProps) {
  const { accent } = usePalette();
  const { title, trailing, isToday, isStarred, color } = row;
  const line = isSmall ? [trailing, row.line].filter(Boolean).join(' · ') : row.line;
  const own = color === null ? undefined : cssColor(color);
  const tick = tickOf(row);
  return (
    <TitledTooltip title={isStarred ? `星标 · ${title}` : title} message={line} isForMouseOnly>
      <li
        ref={inertWhileCutOff}
        className={styles.row}
        style={{ '--own': own } as CSSProperties}
        data-row={row.key}
      >
        {tick ?? <span className={styles.bar} />}
        <RowButton
          data-main
          className={styles.content}
          onClick={event => actions?.openRow(row, event.currentTarget)}
        >
          <span className={styles.texts}>
            <span className={styles.title}>
              {isStarred && <StarRounded titleAccess="星标" className={styles.star} />}
              {title}
            </span>
            {line && <span className={styles.line}>{line}</span>}
          </span>
          {!isSmall && trailing && (
            <span className={styles.trailing}>
              {isToday ? <PillBadge text={trailing} color={accent} /> : trailing}
            </span>
          )}
        </RowButton>
      </li>
    </TitledTooltip>
  );
}

/** The check mark of a todo. Among the coming days it stands for its day, else for what is to be done next. */
function tickOf({ source }: SummaryRow) {
  if (source.kind === 'todo') {
    return <ItemTick entry={{ id: source.id, completed: false }} showsDay={false} size={18} />;
  }
  const isTodo = source.kind === 'entry' && source.entry.kind === 'todo';
  return isTodo ? <ItemTick entry={source.entry} size={18} /> : null;
}
