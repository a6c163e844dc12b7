/*
 * Draws the search page over a single ScheduleSearchState, which the field, the range chips, the
 * status line and the results all read. Typing goes to setText, which waits for a pause, while
 * Enter goes to submit and searches at once. The chips go to selectPreset or selectRange, which do
 * not wait either. The state then sets searchedQuery, results, isSearching and hasFailed, and from
 * these the lower part picks the one thing to show.
 */
import DateRangeRounded from '@mui/icons-material/DateRangeRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import ManageSearchRounded from '@mui/icons-material/ManageSearchRounded';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import LinearProgress from '@mui/material/LinearProgress';
import { useContext } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { pickCustomSearchRange } from './pick_custom_search_range.tsx';
import { type ScheduleSearchInput, ScheduleSearchState } from './schedule_search.ts';
import styles from './schedule_search_page.module.css';
import { searchRangePresets, searchRangeText } from './search_range.ts';
import { SearchResultList } from './search_result_list.tsx';

/**
 * Shared by the button below the results and the one in the empty state, which both run
 * searchAllDates.
 */
const allDatesLabel = '搜索全部日期';

/** 搜索: everything on the calendar, and the todos and notes that are on no day. */
export function ScheduleSearchPage({ input }: { readonly input: string | undefined }) {
  const services = useContext(ServicesContext);
  // Without `typed` the text starts empty and the page opens with its hint; with it, the state
  // submits the text as it starts.
  const given: ScheduleSearchInput = { services, typed: input };
  const search = useViewState(ScheduleSearchState, given);
  return (
    <div className={styles.page}>
      <PageHeader
        title={
          <SearchField
            hint="搜索标题、描述、地点"
            clearTooltip="清空"
            value={search.text}
            autoFocus
            onChange={text => search.setText(text)}
            inputProps={{ onKeyDown: event => isEnter(event) && search.submit() }}
          />
        }
      />
      <RangeChips search={search} />
      <p role="status" className={styles.summary}>
        {search.searchSummaryText}
      </p>
      <SearchResults search={search} />
    </div>
  );
}

/**
 * One chip is selected at a time: the presets have an id for each value of rangePreset but
 * 'custom', which belongs to the chip in front.
 */
function RangeChips({ search }: { readonly search: ScheduleSearchState }) {
  const presenter = useService(presenterKey);
  const isCompact = useCompactScreen();
  const isCustom = search.rangePreset === 'custom';

  async function pickRange() {
    // The picker is given whatever range is in force: with 今年 selected, that is 1 January to 31
    // December.
    const range = await pickCustomSearchRange(presenter, search.range, isCompact);
    // The page may be gone by the time the picker closes. When no range comes back, the earlier
    // one stays and nothing is searched again.
    if (range && !search.isGone) search.selectRange(range);
  }

  return (
    <ScrollEdgeRow>
      <div className={styles.ranges}>
        <PillChip
          label={isCustom ? searchRangeText(search.range) : '自定义'}
          icon={<DateRangeRounded />}
          selected={isCustom}
          onClick={pickRange}
        />
        {searchRangePresets.map(({ id, label }) => (
          <PillChip
            key={id}
            label={label}
            selected={id === search.rangePreset}
            onClick={() => search.selectPreset(id)}
          />
        ))}
      </div>
    </ScrollEdgeRow>
  );
}

function SearchResults({ search }: { readonly search: ScheduleSearchState }) {
  const { searchedQuery, results, isSearching, hasFailed, today, searchAllDates } = search;
  // Tests the trimmed words of the last search, not the text in the field. So the hint stays until
  // the typing pause is over, and a field with only spaces counts as empty.
  if (searchedQuery === '') {
    return (
      <EmptyState
        icon={ManageSearchRounded}
        text="搜索日程"
        hint="搜索当前日期范围内的日程、待办、便签和追踪记录"
      />
    );
  }
  // Comes before the check of isSearching, so that earlier results stay in view under a thin
  // progress bar while new ones are sought. They also stay after a failed search, which then only
  // the status line tells.
  if (results && results.totalCount > 0) {
    // Query and label are taken from the results, not from the state, which may already be on the
    // next search. The marked words and the list's key thus change together with the rows.
    const { query, rangeLabel, dated, undated } = results;
    return (
      <div className={styles.results}>
        {isSearching && <LinearProgress className={styles.progress ?? ''} aria-label="正在搜索" />}
        {/* Those of another search begin at the top again. */}
        <SearchResultList
          key={`${query} ${rangeLabel}`}
          {...{ query, dated, undated }}
          today={today.epochDay}
        />
        {searchAllDates && !isSearching && (
          <Button className={styles.more ?? ''} onClick={searchAllDates}>
            {allDatesLabel}
          </Button>
        )}
      </div>
    );
  }
  // Reached only with nothing to show yet, as in a first search or one that follows a search
  // without results.
  if (isSearching) return <CircularProgress className={styles.waiting ?? ''} aria-label="正在搜索" />;
  // A failed search must not claim that there is nothing. Otherwise, names of hidden calendars
  // take the place of the general hint: 工作 and 家 are joined to 「工作」「家」.
  return hasFailed ? (
    <EmptyState icon={ErrorOutlineRounded} text="搜索未完成" hint="请稍后重试。" />
  ) : (
    <EmptyState
      icon={SearchOffRounded}
      text="没有结果"
      hint={
        results?.hiddenCalendars.length
          ? `「${results.hiddenCalendars.join('」「')}」里有结果，但现在没有显示这个日历。`
          : '可以换个关键词，或在顶部调整日期范围。'
      }
      action={searchAllDates ? { label: allDatesLabel, run: searchAllDates } : undefined}
    />
  );
}
