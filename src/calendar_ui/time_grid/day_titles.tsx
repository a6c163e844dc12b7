import { type CSSProperties, useContext } from 'react';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { DayWeatherIcon } from '../../month_grid/cell/day_weather_icon.tsx';
import { ShiftBadge } from '../../month_grid/cell/shift_badge.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './day_titles.module.css';
import { type WeekDaysInput, WeekDaysState } from './week_days.ts';

interface DayTitlesProps {
  /** The first day as `epochDay`. */
  readonly first: number;
  /** Width of a day in pixels. */
  readonly columnWidth: number;
  readonly height: number;
}

/** Width of the longest title, 12月31日 周四, with the gap to the next one: so many times the size of its font. */
const widestTitle = 7;
/** Room for the mark beside a title, in pixels. */
const markWidth = 28;
const leastWidthWithWeather = 90;

/** The names of the seven days of a week, each in one line. */
export function DayTitles({ first, columnWidth, height }: DayTitlesProps) {
  const services = useContext(ServicesContext);
  const state = useViewState<WeekDaysInput, WeekDaysState>(WeekDaysState, { services, first });
  const sizes = {
    width: 7 * columnWidth,
    height,
    '--room': `${columnWidth / widestTitle}px`,
    '--room-beside-mark': `${(columnWidth - markWidth) / widestTitle}px`,
  } as CSSProperties;
  return (
    <div className={styles.titles} style={sizes}>
      {state.cells.map(({ info: { date }, isToday, marks: { shift, weather } }) => {
        const showsWeather = weather && !shift && columnWidth > leastWidthWithWeather;
        const names = [styles.title, isToday && styles.today, (shift || showsWeather) && styles.marked];
        return (
          <h2 key={date.epochDay} className={names.filter(Boolean).join(' ')}>
            {dayText(date)}
            {shift && <ShiftBadge shift={shift} isWide />}
            {showsWeather && <DayWeatherIcon weather={weather} />}
          </h2>
        );
      })}
    </div>
  );
}
