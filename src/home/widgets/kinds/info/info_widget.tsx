/*
 * Draws the overview of the day at medium size: date, lunar date and next festival on top, then
 * the clock with the weather, the plans, and a row of quick buttons. The largest size goes to
 * `OverviewWidget` instead. Weather, summary and countdown arrive ready in the content, while the
 * date line and the buttons get their data from services. Nearly every part is a `Press` with a
 * target of its own.
 */
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CheckBoxOutlined from '@mui/icons-material/CheckBoxOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import HourglassEmptyRounded from '@mui/icons-material/HourglassEmptyRounded';
import { useContext } from 'react';
import { appSettingsKey } from '../../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../../base/time/date_time.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { dayLabelsKey } from '../../../../calendar_core/festivals/day_labels.ts';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../../ui_common/state/use_notifier.tsx';
import { ForecastConditionIcon } from '../../../cards/weather/forecast_condition_icon.tsx';
import { OpenContext, Press } from '../parts/press.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import { upcomingNamedDays } from '../parts/widget_days.ts';
import type { WidgetProps, WidgetTarget, WidgetWeather } from '../widget_content.ts';
import { ClockText, DoubleHourText } from './clock_text.tsx';
import styles from './info_widget.module.css';
import { OverviewWidget } from './overview_widget.tsx';

/**
 * Each label serves as React key, tooltip and spoken name of a button that shows only an icon, so
 * labels must differ. `isNew` tells the target to begin a new entry; the last action just opens a
 * list.
 */
const quickActions: readonly (readonly [label: string, Icon: typeof CakeOutlined, target: WidgetTarget])[] = [
  ['新建日程', CalendarMonthOutlined, { type: 'event', isNew: true }],
  ['新建待办', CheckBoxOutlined, { type: 'todo', isNew: true }],
  ['新建生日', CakeOutlined, { type: 'birthday', isNew: true }],
  ['新建纪念日', FavoriteBorderRounded, { type: 'remember', isNew: true }],
  ['新建倒数日', HourglassEmptyRounded, { type: 'countdown', isNew: true }],
  ['近期事件', FormatListBulletedRounded, { type: 'upcoming' }],
];

/** 聚合信息, and 聚合总览 at its largest size. */
export function InfoWidget(props: WidgetProps<'info'>) {
  // Two components rather than a branch inside one, so each can have its own hooks.
  return props.size === 'extraLarge' ? <OverviewWidget {...props} /> : <Info {...props} />;
}

function Info({ content }: WidgetProps<'info'>) {
  // `weather` and `countdown` may be missing, and their buttons then aren't drawn. The summary
  // keeps its place: an empty one is replaced by 近期没有安排.
  const { today, weather, summary, countdown } = content;
  return (
    <div className={styles.info}>
      <DateLine today={today} />
      <div className={styles.now}>
        <b className={styles.time}>
          <ClockText />
        </b>
        {weather && (
          <Press target={{ type: 'weather' }} className={styles.weather}>
            <span className={styles.texts}>
              <span className={styles.condition}>{`${weather.temperature}  ${weather.condition.wea}`}</span>
              <span>{weatherLine(weather)}</span>
            </span>
            <ForecastConditionIcon condition={weather.condition} className={styles.picture} />
          </Press>
        )}
      </div>
      <div className={styles.plans}>
        <Press target={{ type: 'upcoming' }} className={styles.summary}>
          {summary || '近期没有安排'}
        </Press>
        {countdown && (
          <Press target={{ type: 'countdown' }} className={styles.countdown}>
            {countdown}
          </Press>
        )}
      </div>
      <QuickActions />
    </div>
  );
}

/**
 * Makes the second line of the weather, such as the city, `12/20°`, the air and the wind.
 */
function weatherLine({ city, lowest, highest, air, wind }: WidgetWeather): string {
  // Only the highest temperature keeps its degree sign: `12°` and `20°` become `12/20°`.
  const range = `${lowest.replace('°', '')}/${highest}`;
  // Empty parts are dropped before joining, so they leave no double gap.
  return [city, range, air, wind].filter(Boolean).join('  ');
}

/**
 * The date on the left and the next festival on the right, each opening its own day.
 */
function DateLine({ today }: { readonly today: number }) {
  // The lunar date can be missing; its text and the spaces after it are then both left out.
  const { lunarDate } = useDayInfo()(today);
  // Asks for one entry only. If there is none, `festival` is undefined and its button isn't drawn.
  const [festival] = upcomingNamedDays(useService(dayLabelsKey), today, 1);
  const { month, day, weekday } = DateTime.ofEpochDay(today);
  // Keeps the date equally wide all year: month 3 and day 7 give 03月07日.
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const date = `${twoDigits(month)}月${twoDigits(day)}日`;
  // `festival.days` counts from today. At 0 the text says 今天; at 5 it says 5天, and the button
  // opens `today + 5`.
  return (
    <div className={styles.date}>
      <Press target={{ type: 'event', day: today }} className={styles.today}>
        {`${date}  ${weekdayLabel(weekday, '周')}  ${lunarDate ? `${lunarDate.monthDayText}  ` : ''}`}
        <DoubleHourText />
      </Press>
      {festival && (
        <Press target={{ type: 'holiday', day: today + festival.days }} className={styles.festival}>
          {`${festival.info.label} ${festival.days === 0 ? '今天' : `${festival.days}天`}`}
        </Press>
      )}
    </div>
  );
}

/** The quick buttons, if the user wants them. Previews always have them. */
function QuickActions() {
  const settings = useService(appSettingsKey);
  const isWanted = useNotifier(settings.settingsChanges, () => settings.infoWidgetShowQuickActions);
  // A null `OpenContext` is how a widget knows that it is only a preview.
  const isPreview = useContext(OpenContext) === null;
  // Comes after all hooks, since React needs them to run on every render. The setting hides the
  // buttons only in a real widget.
  if (!isWanted && !isPreview) return null;
  return (
    <div className={styles.actions}>
      {quickActions.map(([label, Icon, target]) => (
        <Press key={label} target={target} aria-label={label} title={label} className={styles.action}>
          <Icon fontSize="inherit" />
        </Press>
      ))}
    </div>
  );
}
