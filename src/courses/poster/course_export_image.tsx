/*
 * Draws one week of a term as a poster: a header, a CSS grid of periods and days, and a footer.
 * The caller passes the term, the week, its lessons and the options; nothing here is kept between
 * drawings. Sizes, colours and text lengths go to the inlined style sheet as custom properties,
 * and the options for layout and orientation become class names. Cells and lessons find their
 * places through the same helper, which is what keeps them aligned.
 */
import SchoolRounded from '@mui/icons-material/SchoolRounded';
import { type CSSProperties, Fragment, type Ref } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { DottedText } from '../../ui_common/text_measure/dotted_text.tsx';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import type { PeriodTime, Timetable } from '../data/timetable.ts';
import { exportVisibleDays } from '../files/week_tables.ts';
import { type PlacedLesson, placedLessons } from '../grid/placed_lessons.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import posterStyles from './course_export_image.css?inline';
import type { PosterOptions } from './export_options.ts';
import { OfficialSiteQrCode } from './official_site_qr_code.tsx';
import { lessonTextColor, themeVariables } from './poster_colors.ts';
import {
  posterHeight,
  posterRowHeight,
  posterTextSizes,
  posterTitle,
  posterWeekText,
  posterWidth,
} from './poster_layout.ts';

export interface Poster {
  readonly term: Timetable;
  readonly weekStart: DateTime;
  /** The lessons of that week. */
  readonly lessons: readonly CourseOccurrence[];
  readonly options: PosterOptions;
}

/**
 * The ref ends up on the outermost element, so a caller can reach the whole drawn poster. It is
 * split from the other props, which are passed on to the header.
 */
interface CourseExportImageProps extends Poster {
  readonly ref?: Ref<HTMLDivElement> | undefined;
}

/** The site of the product, a setting of the build. Without one the poster leads nowhere. */
const siteAddress: string = import.meta.env.VITE_SITE_ADDRESS ?? '';

/** A week of the timetable for the wall. Brings its styles along, so that it looks the same wherever it is drawn. */
export function CourseExportImage({ ref, ...poster }: CourseExportImageProps) {
  const { term, weekStart, options } = poster;
  const { orientation, layout, theme, fontSize, weekdays } = options;
  // Lessons on weekdays that were not chosen go before anything is drawn, so the count in the
  // header agrees with the grid.
  const lessons = poster.lessons.filter(({ date }) => weekdays.has(date.weekday));
  const days = exportVisibleDays({ weekStart, weekdays });
  // React adds "px" to plain numbers for width and height but not to custom properties, so the row
  // height brings its own unit. The cast is needed because CSSProperties knows no names that begin
  // with two dashes.
  const look = {
    ...themeVariables(theme),
    '--scale': posterTextSizes[fontSize].scale,
    '--row': `${posterRowHeight(term, options)}px`,
    '--days': days.length,
    width: posterWidth(options),
    height: posterHeight(term, options),
  } as CSSProperties;
  // The background cells come before the lessons in the document, and both have explicit grid
  // areas, so a lesson can lie over the cells of its periods. A day outside the term is marked as
  // such even in a column that would be tinted; otherwise columns 0, 2, 4 and so on are tinted.
  // Without a site address, the footer keeps just its first line.
  return (
    <div ref={ref} className={`poster ${layout} ${orientation}`} style={look}>
      <style>{posterStyles}</style>
      <CourseExportHeader {...poster} lessons={lessons} />
      <div className="grid">
        <div className="head corner">节次</div>
        {days.map(day => (
          <DayHead key={day.epochDay} term={term} day={day} isDated={options.showDates} />
        ))}
        {term.periods.map((period, row) => (
          <Fragment key={period.index}>
            <Period period={period} row={row} />
            {days.map((day, column) => (
              <div
                key={day.epochDay}
                className={`cell ${!term.covers(day) ? 'outside' : column % 2 === 0 ? 'tinted' : ''}`}
                style={placeInGrid(row, column)}
              />
            ))}
          </Fragment>
        ))}
        {days.map((day, column) =>
          placedLessons(
            lessons.filter(({ date }) => date.isSameDay(day)),
            term.periods,
          ).map(place => (
            <CourseExportLessonBlock key={place.lesson.key} place={place} column={column} options={options} />
          )),
        )}
      </div>
      <footer>
        <SchoolRounded />
        <p className="maker">
          <b>由Corvel日历生成</b>
          {siteAddress && <span>{siteAddress.replace(/^\w+:\/\/|\/.*/g, '')}</span>}
        </p>
        {siteAddress && (
          <>
            <p className="invitation">
              <b>扫码访问官网</b>
              <span>了解并下载Corvel日历</span>
            </p>
            <OfficialSiteQrCode address={siteAddress} />
          </>
        )}
      </footer>
    </div>
  );
}

function CourseExportHeader({ term, weekStart, lessons, options }: Poster) {
  const { layout, showDates } = options;
  const week = term.weekNumberOf(weekStart);
  // Weeks count from 1. A week before or after the term has no number: the badge then says just
  // "WEEK", where week 3 would give "WEEK 03", and the chip with the number is left out.
  const isInTerm = week >= 1 && week <= term.totalWeeks;
  const title = posterTitle(term);
  return (
    <header>
      <i className="mark">{layout === 'academic' && <SchoolRounded />}</i>
      <div className="words">
        <div className="title">
          {layout === 'cards' && showDates && (
            <span className="badge">WEEK{isInTerm && ` ${String(week).padStart(2, '0')}`}</span>
          )}
          <h1 style={lengthOf(title)}>{title}</h1>
        </div>
        {showDates && (
          <p className="chips">
            {isInTerm && <span className="week">第 {week} 周</span>}
            <span>{posterWeekText(weekStart)}</span>
            <span className="count">本周 {lessons.length} 节课</span>
          </p>
        )}
      </div>
    </header>
  );
}

interface DayHeadProps {
  readonly term: Timetable;
  readonly day: DateTime;
  readonly isDated: boolean;
}

function DayHead({ term, day, isDated }: DayHeadProps) {
  // Conditions that fail leave false in the list, which is filtered out before joining.
  const classes = ['head', isDated && 'dated', !term.covers(day) && 'outside'];
  return (
    <div className={classes.filter(Boolean).join(' ')}>
      {weekdayLabel(day.weekday, '周')}
      {isDated && (
        <b>
          {day.month}/{day.day}
        </b>
      )}
    </div>
  );
}

interface PeriodProps {
  readonly period: PeriodTime;
  /** The place of the period in the day, from 0. */
  readonly row: number;
}

/**
 * Column -1 is the one left of the first day, where the names of the periods stand.
 */
function Period({ period: { name, start, end, hasTimes }, row }: PeriodProps) {
  return (
    <div className="period" style={placeInGrid(row, -1)}>
      <b style={lengthOf(name)}>{name}</b>
      {hasTimes && (
        <span className="times">
          <span>{start}</span>
          <span>{end}</span>
        </span>
      )}
    </div>
  );
}

interface CourseExportLessonBlockProps {
  readonly place: PlacedLesson;
  /** The column of its day, from 0. */
  readonly column: number;
  readonly options: PosterOptions;
}

function CourseExportLessonBlock({ place, column, options }: CourseExportLessonBlockProps) {
  // The lane and the number of lanes reach the styles as variables, for lessons that share a day
  // and overlap.
  const { lesson, row, rowCount, lane, laneCount } = place;
  const { course, location, adjustment } = lesson;
  const { colorValue } = course;
  const isAlone = laneCount === 1;
  // Line breaks inside a detail become spaces, since a line break is what separates one detail
  // from the next below. Details that are switched off or blank drop out, so no empty lines or
  // stray separators remain. The space before a capital letter or digit is made unbreakable only
  // for a lesson with the full width of its column.
  const details = [
    options.showTeacher ? course.teacher : '',
    options.showLocation ? location : '',
    options.showNotes ? course.notes : '',
  ]
    .map(text => text.replace(/\s+/g, ' ').trim())
    .filter(text => text !== '')
    // Keeps the number of a room in one line with its building.
    .map(text => (isAlone ? text.replace(/ (?=[A-Z\d])/g, '\u00a0') : text));
  // A lesson of one period on a landscape poster has little height, so its details share a line: a
  // teacher and a room are joined by " · " instead of standing below each other. Lessons that
  // share their column keep separate lines.
  const isLow = isAlone && rowCount === 1 && options.orientation === 'landscape';
  const detailText = details.join(isLow ? ' · ' : '\n');
  const style = {
    ...placeInGrid(row, column, rowCount),
    '--lane': lane,
    '--lane-count': laneCount,
    '--course': cssColor(colorValue),
    '--course-text': cssColor(lessonTextColor(colorValue)),
  } as CSSProperties;
  const classes = ['lesson', laneCount > 1 && 'beside', options.showCourseColors ? 'colored' : 'plain'];
  return (
    <div className={classes.filter(Boolean).join(' ')} style={style}>
      <div className="texts">
        <p className="name">
          <b style={lengthOf(adjustment ? `${course.name}（调）` : course.name)}>
            {course.name} {adjustment && <small>调</small>}
          </b>
        </p>
        {detailText !== '' && (
          <p className="details">
            <span style={lengthOf(detailText)}>
              <DottedText text={detailText} />
            </span>
          </p>
        )}
      </div>
    </div>
  );
}

/** A place in the grid, with row and column from 0: below the names of the days and beside those of the periods. */
function placeInGrid(row: number, column: number, rowCount = 1): CSSProperties {
  // Grid lines count from 1 and the first row and column hold the headings, hence the 2. Row 0 and
  // column 0 give "2 / 2 / span 1"; column -1 gives grid column 1.
  return { gridArea: `${row + 2} / ${column + 2} / span ${rowCount}` };
}

/** Tells the styles how long a text is, so that it is a little smaller where it is a little too long for one line. */
function lengthOf(text: string): CSSProperties {
  // The longest line decides. Splitting an empty text still gives one line, so Math.max has a
  // number to work with.
  const lines = text.split('\n').map(line => new PlainTextMeasure().width(line, 1));
  return { '--length': Math.max(...lines) } as CSSProperties;
}
