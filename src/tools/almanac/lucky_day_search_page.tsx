/*
 * Draws a search page for the days that suit an activity. LuckyDaySearchState holds the range, the
 * weekend switch and the days found; the page reads them from there and hands each change back
 * through its setters, so it keeps no copy of its own. The range fields sit above a count, and
 * below it stands a spinner, a list or an empty state. Rows get plain dates and look up their own
 * almanac texts, and from a row the user can open the almanac details or start a new event on that
 * day.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import IosShareRounded from '@mui/icons-material/IosShareRounded';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import WeekendOutlined from '@mui/icons-material/WeekendOutlined';
import WeekendRounded from '@mui/icons-material/WeekendRounded';
import ButtonBase from '@mui/material/ButtonBase';
import CircularProgress from '@mui/material/CircularProgress';
import { useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { DayAlmanac } from '../../calendar_core/almanac/day_almanac.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { almanacDetailPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { DayButton } from '../../month_grid/pickers/day_button.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import {
  daysAwayText,
  type LuckyDaySearchProps,
  LuckyDaySearchState,
  rangeDayText,
} from './lucky_day_search.ts';
import styles from './lucky_day_search_page.module.css';

/** Lists the days of a range that suit an activity. */
export function LuckyDaySearchPage(props: LuckyDaySearchProps) {
  const services = useContext(ServicesContext);
  // The services come after the spread props, so the ones from the context win if the props ever
  // hold a field of that name.
  const search = useViewState(LuckyDaySearchState, { ...props, services });
  // Both the count and the list read shownDays, so the number agrees with the rows handed to the
  // list. Counting from another list would break that.
  const { shownDays, isSearching, weekendOnly } = search;
  // The name starts with a capital because JSX takes a lowercase tag for an HTML element.
  const WeekendIcon = weekendOnly ? WeekendRounded : WeekendOutlined;
  // The search in progress is tested first, so the empty state can't show before a search has
  // ended. The share button gets no onClick in that time, as the list may still change.
  return (
    <div className={styles.page}>
      {props.description && <p className={styles.description}>{props.description}</p>}
      <div className={styles.range}>
        <div className={styles.days}>
          <RangeDateField label="开始" day={search.firstDay} onChange={day => search.setFirstDay(day)} />
          <RangeDateField label="结束" day={search.lastDay} onChange={day => search.setLastDay(day)} />
        </div>
        <ButtonBase
          className={styles.weekend}
          aria-pressed={weekendOnly}
          onClick={() => search.toggleWeekend()}
        >
          <WeekendIcon />
          只看
          <br />
          周末
        </ButtonBase>
      </div>
      <div className={styles.count}>
        <p aria-live="polite">
          {`所选范围内宜${props.activity}的吉日共有`}
          <b>{shownDays.length}</b> 天
        </p>
        <CvAppBarActionButton
          icon={<IosShareRounded />}
          tooltip="分享"
          {...(!isSearching && { onClick: () => search.share() })}
        />
      </div>
      {isSearching ? (
        <CircularProgress className={styles.progress ?? ''} aria-label="正在查找" />
      ) : shownDays.length > 0 ? (
        <LazyRows
          rows={shownDays}
          draw={day => <AuspiciousResultRow key={day.epochDay} day={day} today={search.today} />}
          rowHeight={124}
          drawnAtOnce={12}
          label="吉日"
          className={styles.results}
        />
      ) : (
        <EmptyState icon={SearchOffRounded} text="此日期范围内没有吉日" hint="可以尝试扩大日期范围" />
      )}
    </div>
  );
}

interface RangeDateFieldProps {
  readonly label: string;
  readonly day: DateTime;
  readonly onChange: (day: DateTime) => void;
}

/**
 * The text comes from the day in the props, so a picked day shows only once the owner has taken it
 * from onChange and passed it back.
 */
function RangeDateField({ label, day, onChange }: RangeDateFieldProps) {
  return (
    <DayButton className={styles.field} day={day} onChange={onChange}>
      <span className={styles.label}>{label}</span>
      <span className={styles.fieldDay}>{rangeDayText(day)}</span>
      <ChevronRightRounded />
    </DayButton>
  );
}

interface AuspiciousResultRowProps {
  readonly day: DateTime;
  readonly today: DateTime;
}

function AuspiciousResultRow({ day, today }: AuspiciousResultRowProps) {
  // This hook has to stay above the early return, since React needs the same hooks in the same
  // order on each render.
  const services = useContext(ServicesContext);
  // The texts are worked out as a row is drawn, not for the whole result beforehand. A day without
  // an almanac draws nothing.
  const almanac = DayAlmanac.forDate(day);
  if (!almanac) return null;
  const { lunarText, ganzhiText, details } = almanac;
  // This only chooses the highlight. The wording of the distance comes from daysAwayText, which
  // gets the same two days.
  const isToday = day.isSameDay(today);
  // Weekdays above 5 get the weekend look. The small date line keeps the first seven characters of
  // the date key, so a key that starts with 2026-03 reads 2026.03; the one hyphen left is the one
  // replaced. The add button stands beside the large button, not inside it, as buttons must not be
  // nested, and a click on it therefore doesn't open the details too.
  return (
    <li className={day.weekday > 5 ? `${styles.result} ${styles.onWeekend}` : styles.result}>
      <ButtonBase
        className={styles.open}
        onClick={() => services.get(pageOpenerKey).open(almanacDetailPageKey, day)}
      >
        <span className={styles.date}>
          <span>{day.formatDateKey().slice(0, 7).replace('-', '.')}</span>
          <b>{day.day}</b>
          <span>{weekdayLabel(day.weekday, '周')}</span>
        </span>
        <span className={styles.details}>
          <b className={styles.lunarDay}>{lunarText}</b>
          <span>{ganzhiText.replace('日 [', '日[')}</span>
          <span>{`值神：${details.god}    十二神：${details.officer}`}</span>
          <span>{`星宿：${details.star}宿星`}</span>
        </span>
      </ButtonBase>
      <span className={isToday ? `${styles.away} ${styles.today}` : styles.away}>
        {daysAwayText(day, today)}
      </span>
      <CvAppBarActionButton
        icon={<AddRounded />}
        tooltip={`在${monthDayText(day)}新建日程`}
        className={styles.add ?? ''}
        onClick={() => services.get(itemEditorKey).showEventEditor({ start: day })}
      />
    </li>
  );
}
