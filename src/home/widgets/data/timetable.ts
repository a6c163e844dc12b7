/*
 * Lays out the lessons of one or more school terms as a grid of weeks and period rows. The terms
 * decide the rows first: a single term uses its own periods, several share rows made from all
 * their start times. Each lesson is then placed by that choice, through one interface for both
 * cases. The span of weeks covers all terms together, and small sizes can drop lessons that ended
 * today.
 */
import { deviceKey } from '../../../app_state/device_services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { compareTexts } from '../../../base/text/compare_texts.ts';
import { formatTimeRange } from '../../../calendar_core/days/date_texts.ts';
import { courseManagerKey } from '../../../courses/data/course_manager.ts';
import type { Timetable } from '../../../courses/data/timetable.ts';
import type { CourseOccurrence } from '../../../courses/lessons_of_days/course_occurrence.ts';
import { lessonIdPrefix } from '../../../courses/lessons_of_days/lesson_item.ts';
import { termLessonsKey } from '../../../courses/lessons_of_days/term_lessons.ts';
import type { WidgetLesson, WidgetTimetable } from '../kinds/widget_content.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

/** 课程表 of the current term, or of all terms that run side by side. */
export function timetableOfTerm({ services, now, size }: WidgetDataInput): WidgetTimetable | null {
  const terms = services.get(courseManagerKey).termsMeant();
  const [term] = terms;
  if (!term) return null;
  const { instant } = services.get(deviceKey).clock;
  const isList = size === 'small' || size === 'medium';
  // The small and medium sizes are lists, where ended lessons may go. In the larger sizes they
  // stay, whatever the setting says.
  const hidesEnded = isList && services.get(appSettingsKey).widgetHideEndedItems;
  // A lesson that ends at this very instant is over. One without times is not over at any hour.
  const isOver = ({ hasTime, end }: CourseOccurrence) => hasTime && end.instant <= instant;
  const rows = terms.length > 1 ? sharedRows(terms) : rowsOf(term);
  // Reducing without a first value would throw on an empty list, which the early return above
  // rules out.
  const first = terms.map(({ termStart }) => termStart).reduce((a, b) => (b.isBefore(a) ? b : a));
  const last = terms.map(({ termEnd }) => termEnd).reduce((a, b) => (b.isAfter(a) ? b : a));
  const lessonOf = (lesson: CourseOccurrence): WidgetLesson => {
    const { key, course, date, start, end, hasTime, location } = lesson;
    return {
      ...{ key, title: course.name, color: course.colorValue, place: location, day: date.epochDay },
      time: hasTime ? formatTimeRange(start, end, '–') : '',
      target: { type: 'course', id: lessonIdPrefix + key },
      ...rows.placeOf(lesson),
    };
  };
  // Here last is the day after the final week. Terms of 20 weeks that begin on days 0 and 7 end at
  // 140 and 147, which makes 21 weeks in all. Rounding up covers starts that are not whole weeks
  // apart.
  const weeks = terms.map(({ firstWeekStart, totalWeeks }) => ({
    first: firstWeekStart.epochDay,
    last: firstWeekStart.epochDay + totalWeeks * 7,
  }));
  const firstWeekStart = Math.min(...weeks.map(week => week.first));
  // Week numbers make sense only when all terms begin in the same week. Hiding applies to lessons
  // of today, so those of earlier days remain in the grid.
  return {
    firstWeekStart,
    weekCount: Math.ceil((Math.max(...weeks.map(week => week.last)) - firstWeekStart) / 7),
    hasWeekNumbers: weeks.every(({ first }) => first === firstWeekStart),
    periods: rows.starts,
    lessons: services
      .get(termLessonsKey)
      .lessonsOfTerms(terms, first, last)
      .filter(lesson => !(hidesEnded && lesson.date.isSameDay(now) && isOver(lesson)))
      .map(lessonOf),
  };
}

/**
 * Places are positions in starts, counted from 0, and -1 means that there is no row.
 */
interface WidgetRows {
  readonly starts: readonly string[];
  placeOf(lesson: CourseOccurrence): Pick<WidgetLesson, 'firstPeriod' | 'lastPeriod'>;
}

function rowsOf({ periods }: Timetable): WidgetRows {
  // Periods are found by their number, not by their position, so period 5 may well be row 4.
  const placeOf = (period: number) => periods.findIndex(({ index }) => index === period);
  return {
    starts: periods.map(({ start }) => start),
    placeOf: ({ meeting }) => ({
      firstPeriod: placeOf(meeting.startPeriod),
      lastPeriod: placeOf(meeting.endPeriod),
    }),
  };
}

/**
 * Rows for several schools, each of which has periods of its own. A lesson takes all rows that begin before it ends.
 */
function sharedRows(terms: readonly Timetable[]): WidgetRows {
  const all = terms.flatMap(({ periods }) => periods.filter(({ hasTimes }) => hasTimes));
  // Periods that start at the same time share a row. Times are sorted and compared as text, which
  // is right as long as hours have two digits.
  const starts = [...new Set(all.map(({ start }) => start))].sort(compareTexts);
  return {
    starts,
    // The end itself is excluded, so a row that begins just as the lesson ends is not taken. With
    // rows at 08:00, 08:30 and 08:55, a lesson from 08:30 to 09:10 takes rows 1 and 2.
    placeOf: ({ course, meeting, hasTime }) => {
      // A past lesson may still have the times that its period had then, so it is placed by the period as it is now.
      const periods = terms.find(({ uuid }) => uuid === course.timetableUuid)?.periods;
      const periodOf = (number: number) => periods?.find(({ index }) => index === number);
      const start = periodOf(meeting.startPeriod)?.start ?? '';
      const end = periodOf(meeting.endPeriod)?.end ?? '';
      return {
        firstPeriod: hasTime ? starts.indexOf(start) : -1,
        lastPeriod: hasTime ? starts.findLastIndex(time => time < end) : -1,
      };
    },
  };
}
