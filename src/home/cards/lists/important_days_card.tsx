import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import type { CSSProperties } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { CardOptions } from '../../../tools/clocks/clock_options.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CardSize } from '../../boards/card_size.ts';
import type { SummaryRow } from '../../rows/summary_row.ts';
import { useOverviewSummary } from '../../rows/use_overview_summary.tsx';
import type { CardActions, CardProps } from '../card_props.ts';
import { CardRoom } from './card_room.tsx';
import { ImportantDayTile } from './important_day_tile.tsx';
import styles from './important_days_card.module.css';

/** 重要日: birthdays, anniversaries, countdowns, festivals and solar terms. */
export function ImportantDaysCard({ now, ...props }: CardProps) {
  const rows = useNotifier(useOverviewSummary().importantDays);
  return rows && <ImportantDaysCardBody {...props} rows={rows} today={now} />;
}

/** 节日节气. */
export function FestivalsCard({ now, options, ...props }: CardProps) {
  const rows = useNotifier(useOverviewSummary().festivals);
  return (
    rows && (
      <ImportantDaysCardBody
        {...props}
        rows={rows.filter(row => isWanted(row, options))}
        today={now}
        isFestivals
      />
    )
  );
}

/** Whether the settings of the card let a day show. Both kinds do until the user turns one off. */
function isWanted({ source }: SummaryRow, { terms, festivals }: CardOptions): boolean {
  const isSolarTerm = source.kind === 'festival' && source.isSolarTerm;
  return (isSolarTerm ? terms : festivals) !== false;
}

interface ImportantDaysCardBodyProps {
  readonly rows: readonly SummaryRow[];
  readonly today: DateTime;
  readonly size: CardSize;
  readonly actions: CardActions | null;
  readonly cornerInset: number;
  readonly isFestivals?: boolean;
}

const emptyTexts = {
  dates: { icon: CelebrationOutlined, text: '暂无近期重要日', hint: '添加生日、纪念日或倒数日' },
  festivals: { icon: SpaOutlined, text: '暂无近期节日节气' },
};

const dayCounts: Readonly<Record<CardSize, number>> = { small: 1, medium: 2, large: 4, extraLarge: 4 };

/**
 * Chooses the days for the card. Festivals and solar terms are many, so one of the user's own days always has a place
 * beside them.
 */
function chooseDays(rows: readonly SummaryRow[], count: number, today: DateTime): readonly SummaryRow[] {
  const first = rows.slice(0, count);
  const own = rows.find(({ source, date }) => source.kind !== 'festival' && !date?.isBefore(today.date));
  return !own || first.includes(own) ? first : [...first.slice(0, -1), own];
}

/** The days on a card. The first is the largest, and below it come as many as there is room for. */
function ImportantDaysCardBody(props: ImportantDaysCardBodyProps) {
  const { rows, today, size, actions, cornerInset, isFestivals = false } = props;
  const first = size === 'small' || size === 'medium' ? size : 'large';
  return (
    <CardRoom actions={actions}>
      {rows.length === 0 ? (
        <EmptyState {...emptyTexts[isFestivals ? 'festivals' : 'dates']} />
      ) : (
        <ul
          className={`${styles.days} ${first === 'medium' ? styles.medium : ''}`}
          style={{ '--corner': `${cornerInset}px` } as CSSProperties}
        >
          {chooseDays(rows, dayCounts[size], today).map((row, index) => (
            <ImportantDayTile
              key={row.key}
              {...{ row, today }}
              variant={index === 0 ? first : 'medium'}
              onOpen={anchor => actions?.openRow(row, anchor)}
            />
          ))}
        </ul>
      )}
    </CardRoom>
  );
}
