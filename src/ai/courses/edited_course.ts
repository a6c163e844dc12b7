/*
 * Builds a course from a known one and the service's parameters, for creating as well as updating.
 * editedCourse lays the parameters over the course's JSON, has readMeetings merge the rules and
 * areSound test them against the term, and throws a FormatError when a check fails.
 */
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList } from '../../base/text/stored_values.ts';
import { Course, CourseMeeting } from '../../courses/data/course.ts';
import type { Timetable } from '../../courses/data/timetable.ts';

/**
 * In minutes: 7 × 24 × 60, one week.
 */
const longestReminder = 10_080;
const rulesFault = '上课规则无效：请检查星期、节次、规则 ID 和与学期周数一致的 0/1 周次串';

/** Changes a course as the service wants it. Rules that it does not name stay as they are. */
export function editedCourse(course: Course, term: Timetable, params: JsonObject): Course {
  // Parameters win over stored fields here, so copyWith then puts back what they must not change:
  // the id, the term and the unknown fields.
  const read = Course.fromJson({ ...course.toJson(), ...params });
  const edited = read.copyWith({
    uuid: course.uuid,
    timetableUuid: term.uuid,
    name: read.name.trim(),
    colorArgb: opaqueColor(read.colorArgb) ?? course.colorArgb,
    meetings: 'meetings' in params ? readMeetings(params.meetings, course.meetings) : course.meetings,
    unknownFields: course.unknownFields,
  });
  if (edited.name === '' || edited.meetings.length === 0) throw new FormatError('课程名称和上课规则不能为空');
  if (edited.remindersMinutesBefore.some(minutes => minutes < 0 || minutes > longestReminder)) {
    throw new FormatError(`提醒提前分钟数必须为 0–${longestReminder}`);
  }
  // Rules that the service did not name are not tested, so a course can be renamed even if its
  // stored rules no longer fit the term.
  if ('meetings' in params && !areSound(edited.meetings, term)) throw new FormatError(rulesFault);
  return edited;
}

function opaqueColor(text: string): string | null {
  // Takes the last six hex digits and drops an alpha: #3366cc and 803366CC both become FF3366CC.
  // Other text gives null, and the course keeps its color.
  const [digits] = /[\da-f]{6}$/i.exec(text) ?? [];
  return digits ? `FF${digits.toUpperCase()}` : null;
}

function readMeetings(value: unknown, known: readonly CourseMeeting[]): readonly CourseMeeting[] {
  const list = readList(value);
  if (!list) throw new FormatError('meetings 必须是上课规则数组');
  // The list replaces the old one, so a stored rule that is not in it is gone. An entry with a
  // known uuid needs just its changed fields; an unknown uuid is replaced by a new one.
  return list.map(entry => {
    const fields = isJsonObject(entry) ? entry : {};
    const stored = known.find(({ uuid }) => uuid === fields.uuid);
    const said = ['weekday', 'start_period', 'end_period', 'week_mask', 'location'].flatMap(name =>
      fields[name] === undefined || fields[name] === null ? [] : [[name, fields[name]]],
    );
    return CourseMeeting.fromJson({
      // These values are refused: a day and periods that nobody has said are not made up.
      ...{ weekday: 0, start_period: 0, end_period: 0 },
      ...stored?.toJson(),
      ...Object.fromEntries(said),
      uuid: stored?.uuid ?? crypto.randomUUID(),
    });
  });
}

function areSound(meetings: readonly CourseMeeting[], { totalWeeks, periods }: Timetable): boolean {
  // Two entries with the uuid of one stored rule would both keep it, so they are refused. In a
  // term of 4 weeks the mask 0101 passes, while 0000 names no week and 01 is too short.
  const areDifferent = new Set(meetings.map(({ uuid }) => uuid)).size === meetings.length;
  return (
    areDifferent &&
    meetings.every(
      ({ weekday, startPeriod, endPeriod, weekMask }) =>
        weekday >= 1 &&
        weekday <= 7 &&
        startPeriod >= 1 &&
        endPeriod >= startPeriod &&
        endPeriod <= periods.length &&
        weekMask.length === totalWeeks &&
        /^0*1[01]*$/.test(weekMask),
    )
  );
}
