/*
 * Draws the page that tells everything the almanac has for one day, with a header above a pager of
 * days. The state object holds the chosen day as an index among a fixed count, and both the arrows
 * of the header and the swipes of the pager go through its showDay, so the two can't drift apart.
 * Header and page each look the day up in the almanac for themselves. The page part is memoized on
 * plain numbers, which lets the state change without drawing unchanged days again.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import { memo, useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayYiJi } from '../../calendar_core/almanac/day_activities.ts';
import { DayAlmanac } from '../../calendar_core/almanac/day_almanac.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { luckyDaysPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AlmanacCell } from './almanac_cell.tsx';
import { AlmanacDetailState } from './almanac_detail.ts';
import styles from './almanac_detail_page.module.css';
import look from './almanac_look.module.css';
import { DoubleHourRow } from './double_hour_row.tsx';
import { currentDoubleHour } from './double_hours.ts';

/** 黄历详情: all that the almanac says of a day. */
export function AlmanacDetailPage({ date }: { readonly date: DateTime }) {
  const services = useContext(ServicesContext);
  // The `date` prop is only an input of the state. What is drawn comes from `state.date` and
  // `dayIndex`, because the reader can turn to other days while the prop stays the same.
  const state = useViewState(AlmanacDetailState, { services, date });
  const { dayIndex, dayCount, now } = state;
  return (
    <div className={styles.frame}>
      <div className={`${styles.page} ${look.look}`}>
        <AlmanacDetailHeader date={state.date} onTurn={days => state.showDay(dayIndex + days)} />
        <Pager
          index={dayIndex}
          count={dayCount}
          onIndexChange={index => state.showDay(index)}
          page={index => {
            const day = state.dayAt(index);
            // Both props are a number or null, so memo can compare them by value. A DateTime made
            // anew for the same day would count as a change. The hour is null on days other than
            // that of `now`, so as time passes only the page of that day gets a new value, and
            // only when the double hour changes.
            return <AlmanacDayPage day={day.epochDay} currentHour={currentDoubleHour(day, now)} />;
          }}
        />
      </div>
    </div>
  );
}

interface AlmanacDetailHeaderProps {
  readonly date: DateTime;
  /**
   * Takes a step relative to the shown day, -1 or 1 from the arrows, not an index. The page adds
   * it to the present index.
   */
  readonly onTurn: (days: number) => void;
}

function AlmanacDetailHeader({ date, onTurn }: AlmanacDetailHeaderProps) {
  const pages = useService(pageOpenerKey);
  // May be missing for a day. The lunar texts are then left blank, while the solar date, the
  // arrows and the search button remain, so the reader can still leave that day.
  const almanac = DayAlmanac.forDate(date);
  return (
    <header className={styles.header}>
      <time dateTime={date.formatDateKey()}>{`${dateText(date)} ${weekdayLabel(date.weekday, '周')}`}</time>
      <div className={styles.lunarDate}>
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          tooltip="上一日"
          size={44}
          iconSize={26}
          onClick={() => onTurn(-1)}
        />
        <h2 aria-live="polite">{almanac?.lunarText}</h2>
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          tooltip="下一日"
          size={44}
          iconSize={26}
          onClick={() => onTurn(1)}
        />
      </div>
      <p>{almanac?.ganzhiText}</p>
      <p className={styles.season}>{almanac?.seasonText}</p>
      <Button size="small" className={styles.search ?? ''} onClick={() => pages.open(luckyDaysPageKey, null)}>
        择吉日
      </Button>
    </header>
  );
}

interface AlmanacDayPageProps {
  /** The day as `epochDay`. */
  readonly day: number;
  /**
   * The double hour to mark, from 0 to 11, or null when the page isn't for the present day.
   */
  readonly currentHour: number | null;
}

/** How many activities and gods have room. */
const most = { activities: 20, gods: 8 };

/**
 * Builds the day again from its number, since only that number is passed in. A day without an
 * almanac gives an empty page within the pager.
 */
const AlmanacDayPage = memo(function AlmanacDayPage({ day, currentHour }: AlmanacDayPageProps) {
  const almanac = DayAlmanac.forDate(DateTime.ofEpochDay(day));
  if (!almanac) return null;
  const { date, lunar, hours, details } = almanac;
  const { yi, ji } = dayYiJi(lunar);
  // Keeps the first eight names of a text separated by single spaces: ten names lose the last two,
  // and five pass through whole. The panel shows the same texts uncut.
  const gods = (names: string) => names.split(' ').slice(0, most.gods).join(' ');
  // The year in the heading is the solar year plus 2697, so 2027 gives 4724. Of the text for 今日胎神
  // only the first space is removed, as `replace` with a string stops after one match.
  return (
    <div className={styles.day}>
      <section className={styles.activities}>
        <Activities title="宜" names={yi} ifNone="诸事不宜" />
        <Activities title="忌" names={ji} ifNone="诸事不忌" />
      </section>
      <section className={styles.table}>
        <h3>{`黄帝纪元 ${date.year + 2697} 年`}</h3>
        <dl className={styles.cells}>
          <AlmanacCell label="五行" value={details.nayin} />
          <AlmanacCell label="值神" value={details.god} />
          <AlmanacCell label="冲煞" value={details.chong} />
        </dl>
        <DoubleHourRow hours={hours} current={currentHour} />
        <dl className={styles.cells}>
          <AlmanacCell label="二十八星宿" value={details.star} />
          <AlmanacCell label="建除十二神" value={details.officer} />
          <AlmanacCell label="今日胎神" value={details.fetus.replace(' ', '')} />
          <AlmanacCell label="吉神宜趋" value={gods(details.goodGods)} />
          <AlmanacCell label="凶神宜忌" value={gods(details.badGods)} />
          <AlmanacCell label="星宿吉凶" value={details.starLuck} />
          <AlmanacCell label="财神方位" value={details.wealth} />
          <AlmanacCell label="喜神方位" value={details.joy} />
          <AlmanacCell label="福神方位" value={details.fortune} />
          <AlmanacCell label="阳贵方位" value={details.yang} />
          <AlmanacCell label="阴贵方位" value={details.yin} />
          <AlmanacCell label="九星" value={details.nineStar} />
        </dl>
        <dl className={`${styles.cells} ${styles.two}`}>
          <AlmanacCell label="旬空" value={details.void} />
          <AlmanacCell label="六曜" value={details.sixYao} />
        </dl>
        <dl className={`${styles.cells} ${styles.one}`}>
          <AlmanacCell label="彭祖百忌" value={details.pengzu} />
        </dl>
      </section>
    </div>
  );
});

interface ActivitiesProps {
  readonly title: '宜' | '忌';
  readonly names: readonly string[];
  /**
   * Shown as the only item when `names` is empty, so that the list is never blank.
   */
  readonly ifNone: string;
}

/**
 * The title also chooses the colours, by way of the class. At most twenty names are shown, in the
 * order given, and since the name is the key of its item, it must not occur twice in one list.
 */
function Activities({ title, names, ifNone }: ActivitiesProps) {
  return (
    <div className={title === '宜' ? styles.yi : styles.ji}>
      <h3>{title}</h3>
      <ul>
        {(names.length > 0 ? names.slice(0, most.activities) : [ifNone]).map(name => (
          <li key={name}>{name}</li>
        ))}
      </ul>
    </div>
  );
}
