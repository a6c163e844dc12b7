/*
 * Composes one large widget: a header with the date, the clock and, where `content` has it, the
 * weather, then three weeks of the month, then a card for each entry of `lists`. The data flows
 * one way, out of `content`: an entry's `list` key picks the rows, and the rest of the entry gives
 * the card its looks and its target. The cards are passed through `OneByOne`, so they are added
 * one after another instead of all in the first drawing. Presses are handled by `Press`, which
 * receives a target for each part.
 */
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CheckBoxOutlined from '@mui/icons-material/CheckBoxOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import HourglassEmptyRounded from '@mui/icons-material/HourglassEmptyRounded';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import type { CSSProperties } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { dayText } from '../../../../calendar_core/days/date_texts.ts';
import { ForecastConditionIcon } from '../../../cards/weather/forecast_condition_icon.tsx';
import { MonthDays } from '../parts/month_days.tsx';
import { OneByOne } from '../parts/one_by_one.tsx';
import { Press } from '../parts/press.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import type { WidgetOverviewLists, WidgetProps, WidgetTarget, WidgetWeather } from '../widget_content.ts';
import { ClockText } from './clock_text.tsx';
import styles from './overview_widget.module.css';

/**
 * Ties a list of the content to the card that shows it. `list` is the key under which the rows are
 * found, while `type` is the page that the card's title opens. The two differ in name, as with
 * `agenda` and `upcoming`, so neither can stand in for the other.
 */
interface ListLook {
  readonly list: keyof WidgetOverviewLists;
  readonly title: string;
  readonly Icon: typeof CakeOutlined;
  readonly color: string;
  readonly type: WidgetTarget['type'];
}

/**
 * The order here is that of the cards on the widget, and also the order in which `OneByOne` lets
 * them appear.
 */
const lists: readonly ListLook[] = [
  { list: 'agenda', title: '近期事件', Icon: FormatListBulletedRounded, color: '#2b98f0', type: 'upcoming' },
  { list: 'todos', title: '重要待办', Icon: CheckBoxOutlined, color: '#2b98f0', type: 'todo' },
  { list: 'festivals', title: '节日节气', Icon: SpaOutlined, color: '#29b765', type: 'holiday' },
  { list: 'birthdays', title: '生日', Icon: CakeOutlined, color: '#ee6484', type: 'birthday' },
  { list: 'anniversaries', title: '纪念日', Icon: FavoriteBorderRounded, color: '#f09a45', type: 'remember' },
  { list: 'countdowns', title: '倒数日', Icon: HourglassEmptyRounded, color: '#c331e8', type: 'countdown' },
];

/** 聚合总览 */
export function OverviewWidget({ content }: WidgetProps<'info'>) {
  const { today, weather } = content;
  return (
    <div className={styles.overview}>
      <header className={styles.head}>
        <TodayAndTime today={today} />
        {weather && <Weather {...weather} />}
      </header>
      <div className={styles.month}>
        <MonthDays today={today} look="compact" isThreeWeeks />
      </div>
      <div className={styles.lists}>
        <OneByOne>
          {lists.map(look => (
            <ListCard key={look.list} {...look} rows={content.lists[look.list]} />
          ))}
        </OneByOne>
      </div>
    </div>
  );
}

/**
 * The lunar part is joined on only when the day has a `lunarDate`; otherwise the solar date stands
 * alone, without the dot.
 */
function TodayAndTime({ today }: { readonly today: number }) {
  const { lunarDate } = useDayInfo()(today);
  const date = dayText(DateTime.ofEpochDay(today));
  return (
    <Press target={{ type: 'event', day: today }} className={styles.side}>
      <b className={styles.time}>
        <ClockText />
      </b>
      <span>{lunarDate ? `${date} · 农历${lunarDate.monthDayText}` : date}</span>
    </Press>
  );
}

function Weather({ city, condition, temperature, lowest, highest }: WidgetWeather) {
  return (
    <Press target={{ type: 'weather' }} className={styles.weather}>
      <span className={styles.side}>
        <b className={styles.temperature}>{temperature}</b>
        <span>{`${condition.wea} ${lowest}–${highest} · ${city}`}</span>
      </span>
      <ForecastConditionIcon condition={condition} className={styles.picture} />
    </Press>
  );
}

/**
 * The rows may be those of whichever list, because the card reads only `key`, `target`, `title`
 * and `time` from them.
 */
type ListCardProps = ListLook & { readonly rows: WidgetOverviewLists[keyof WidgetOverviewLists] };

/**
 * The title leads to the page of the whole list, and each row to its own target. `--card` hands
 * the colour to the stylesheet; the cast is needed because `CSSProperties` doesn't know custom
 * properties.
 */
function ListCard({ title, Icon, color, type, rows }: ListCardProps) {
  return (
    <section className={styles.card} style={{ '--card': color } as CSSProperties}>
      <Press target={{ type }} className={styles.title}>
        <Icon fontSize="inherit" />
        <b>{title}</b>
        <span className={styles.more} aria-hidden>
          ›
        </span>
      </Press>
      {rows.length === 0 && <p className={styles.none}>暂无</p>}
      <ul className={styles.rows}>
        {rows.map(row => (
          <li key={row.key}>
            <Press target={row.target} className={styles.row}>
              <span className={styles.name}>{row.title}</span>
              <span className={styles.trailing}>{row.time}</span>
            </Press>
          </li>
        ))}
      </ul>
    </section>
  );
}
