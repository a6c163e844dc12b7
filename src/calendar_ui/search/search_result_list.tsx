/*
 * Draws search results as one flat list of day headings and cards. The rows are built from the
 * dated and undated results, and only the first drawnCount of them are drawn. While some are left,
 * an empty last item carries watchEnd, by which the end of the drawn part is watched.
 */
import { memo, useMemo } from 'react';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { RowList } from '../../ui_common/lists/row_list.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { useDrawnCount } from '../day/use_drawn_count.tsx';
import { AgendaItemCard } from '../list/agenda_item_card.tsx';
import { buildSearchResultRows, type SearchResults } from './schedule_search.ts';
import styles from './search_result_list.module.css';

/**
 * Today is a number so that memo can compare it by value; two date objects for the same day would
 * count as a change.
 */
interface SearchResultListProps extends Pick<SearchResults, 'query' | 'dated' | 'undated'> {
  /** Today, as `epochDay`. */
  readonly today: number;
}

/**
 * The results below their days. The list is not drawn anew while results beyond its last one are still being counted.
 */
export const SearchResultList = memo(function SearchResultList(props: SearchResultListProps) {
  const { dated, undated, query, today } = props;
  // Rows are built anew only when one of the two arrays is another object, so changed results must
  // come as new arrays.
  const rows = useMemo(() => buildSearchResultRows(dated, undated), [dated, undated]);
  const { drawnCount, watchEnd } = useDrawnCount(null);
  return (
    <RowList className={styles.list}>
      {rows.slice(0, drawnCount).map(row => {
        if ('entry' in row) return <AgendaItemCard key={row.entry.id} query={query} {...row} />;
        return row.day ? (
          <li key={row.day.epochDay} className={styles.head}>
            <h2>{fullDayText(row.day)}</h2>
            <DayWord daysAway={row.day.epochDay - today} />
          </li>
        ) : (
          <li key="undated" className={`${styles.head} ${styles.undated}`}>
            <h2>无日期</h2>
          </li>
        );
      })}
      {drawnCount < rows.length && <li ref={watchEnd} aria-hidden />}
    </RowList>
  );
});

/**
 * Counts days from today: 3 is three days ahead, -2 two days ago, and only 0 gets the accent
 * colour.
 */
function DayWord({ daysAway }: { readonly daysAway: number }) {
  const { accent } = usePalette();
  return <PillBadge text={relativeDayWord(daysAway)} color={daysAway === 0 ? accent : undefined} />;
}
