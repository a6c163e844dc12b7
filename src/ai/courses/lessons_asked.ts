import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isInPartOfDay, partOfDay } from '../../calendar_core/typed_dates/parts_of_day.ts';
import { groupBy } from '../../calendar_ui/check/schedule_analysis.ts';
import { clockOf, objectsIn } from './describe_course_operation.ts';
import { periodsIn } from './said_periods.ts';

/** Parts of the day. 早 and 晚 alone need a day before them: 晚清史 is the name of a course. */
const askedParts = new RegExp(`${partOfDay}|半夜|(?<=[今明当]|后天)[早晚]`, 'g');

/** Keeps the lessons that a question names: 下午的课, 第一节, 最后一节. */
export function withLessonsAsked(result: JsonObject, question: string): JsonObject {
  if (!result.occurrences) return result;
  const parts = question.match(askedParts) ?? [''];
  const ofPart = objectsIn(result.occurrences).filter(
    ({ start }) =>
      start === undefined || parts.some(part => isInPartOfDay({ hour: parseInt(clockOf(start), 10) }, part)),
  );
  const periods = isJsonObject(result.timetable) ? objectsIn(result.timetable.periods) : [];
  const days = [...groupBy(ofPart, ({ date }) => String(date)).values()];
  return { ...result, occurrences: days.flatMap(day => lessonsOfDay(day, question, periods)) };
}

function lessonsOfDay(
  day: readonly JsonObject[],
  question: string,
  periods: readonly JsonObject[],
): readonly JsonObject[] {
  if (/最后一节/.test(question)) return day.slice(-1);
  // Without 第 it is a number of lessons: 3节课.
  const said = /第.{1,5}节/.test(question) ? periodsIn(question, periods) : null;
  if (!said) return day;
  const named = day.filter(
    ({ start_period: first, end_period: last }) => Number(first) <= said.last && Number(last) >= said.first,
  );
  // 第一节 may also be the first of these lessons: 下午第一节 is the fifth period, and some days begin with the third.
  return named.length > 0 || said.first > 1 ? named : day.slice(0, 1);
}
