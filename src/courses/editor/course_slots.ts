import type { Changes } from '../../base/record/record_fields.ts';
import { CourseMeeting } from '../data/course.ts';
import type { Timetable } from '../data/timetable.ts';
import { adaptWeekMask, buildWeekMask } from '../data/week_mask.ts';

/** A time slot (上课时段): the meetings of a course that differ in nothing but their day. */
export interface CourseSlot {
  /** An id that means nothing outside the form. */
  readonly id: string;
  /** 1 Monday to 7 Sunday, in this order. */
  readonly weekdays: readonly number[];
  /** The ids of the meetings by their days, also of those that were taken away and may come back. */
  readonly meetingIds: Readonly<Record<number, string>>;
  readonly startPeriod: number;
  readonly endPeriod: number;
  readonly weekMask: string;
  /** The room. Empty: that of the course. */
  readonly location: string;
}

type SlotTimes = Pick<CourseSlot, 'startPeriod' | 'endPeriod' | 'weekMask'>;

/** A new slot, in the first period of every week unless said otherwise. */
export function newSlot(term: Timetable, weekday: number, times: Changes<SlotTimes> = {}): CourseSlot {
  const { startPeriod = 1, endPeriod = startPeriod } = times;
  const { weekMask = buildWeekMask(term.totalWeeks, 'every') } = times;
  const id = crypto.randomUUID();
  const slot = { id, weekdays: [weekday], meetingIds: {}, location: '', startPeriod, endPeriod, weekMask };
  return fitSlot(slot, term);
}

/**
 * The slot for another term: 每周 and 单双周 hold for all its weeks, and what lies beyond its last period is held in that
 * one.
 */
export function fitSlot(slot: CourseSlot, { totalWeeks, periods }: Timetable): CourseSlot {
  const last = Math.max(1, periods.length);
  return {
    ...slot,
    startPeriod: Math.min(slot.startPeriod, last),
    endPeriod: Math.min(slot.endPeriod, last),
    weekMask: adaptWeekMask(slot.weekMask, totalWeeks, true),
  };
}

/** The slots of a course, in the order of its meetings. Two at the same time on one day stay apart. */
export function groupMeetingsForEditing(meetings: readonly CourseMeeting[]): readonly CourseSlot[] {
  const keyOf = ({ startPeriod, endPeriod, weekMask, location }: CourseMeeting) =>
    [startPeriod, endPeriod, weekMask, location].join('\u001f');
  return meetings.flatMap(meeting => {
    const group = meetings.filter(other => keyOf(other) === keyOf(meeting));
    if (new Set(group.map(({ weekday }) => weekday)).size < group.length) return [slotOf([meeting])];
    return group[0] === meeting ? [slotOf(group)] : [];
  });
}

/**
 * The meetings of all slots. `stored`: the meetings that they take the place of. A new day takes over one that was
 * given up: what was said of its lessons then stays with their weeks.
 */
export function expandSlotsToMeetings(
  slots: readonly CourseSlot[],
  stored: readonly CourseMeeting[] = [],
): readonly CourseMeeting[] {
  return meetingsOfSlots(slots, stored).flat();
}

/** The meetings of each slot. */
export function meetingsOfSlots(
  slots: readonly CourseSlot[],
  stored: readonly CourseMeeting[],
): readonly (readonly CourseMeeting[])[] {
  const days = slots.flatMap(({ weekdays, meetingIds }) =>
    weekdays.map(day => ({ day, id: meetingIds[day] })),
  );
  const newDays = days.flatMap(({ day, id }) => (id === undefined ? day : []));
  const givenUp = stored.filter(({ uuid }) => days.every(({ id }) => id !== uuid));
  const takeOver = (weekday: number) => {
    const meeting =
      givenUp.find(one => one.weekday === weekday) ?? givenUp.find(one => !newDays.includes(one.weekday));
    if (meeting) givenUp.splice(givenUp.indexOf(meeting), 1);
    return meeting?.uuid;
  };
  return slots.map(({ weekdays, meetingIds, ...slot }) =>
    weekdays.map(weekday => {
      const uuid = meetingIds[weekday] ?? takeOver(weekday) ?? crypto.randomUUID();
      const meeting = stored.find(one => one.uuid === uuid) ?? new CourseMeeting({ uuid });
      return meeting.copyWith({ ...slot, weekday, location: slot.location.trim() });
    }),
  );
}

function slotOf(meetings: readonly CourseMeeting[]): CourseSlot {
  const [{ uuid: id, startPeriod, endPeriod, weekMask, location } = new CourseMeeting({})] = meetings;
  return {
    ...{ id, startPeriod, endPeriod, weekMask, location },
    weekdays: meetings.map(({ weekday }) => weekday).sort((a, b) => a - b),
    meetingIds: Object.fromEntries(meetings.map(({ weekday, uuid }) => [weekday, uuid])),
  };
}
