import type { CourseMeeting } from '../data/course.ts';

/**
 * The rules of a course that was changed here and elsewhere. Where both have changed the same rule, all are as they are
 * here: parts of two plans would place lessons twice.
 */
export function mergeMeetings(
  mine: readonly CourseMeeting[],
  theirs: readonly CourseMeeting[],
  previous: readonly CourseMeeting[],
): readonly CourseMeeting[] {
  const [own, other, former] = [mine, theirs, previous].map(
    meetings => new Map(meetings.map(meeting => [meeting.uuid, JSON.stringify(meeting.toJson())])),
  );
  const isChangedHere = ({ uuid }: CourseMeeting) => own?.get(uuid) !== former?.get(uuid);
  const isDisputed = ({ uuid }: CourseMeeting) =>
    other?.get(uuid) !== former?.get(uuid) && other?.get(uuid) !== own?.get(uuid);
  if (previous.some(meeting => isChangedHere(meeting) && isDisputed(meeting))) return mine;
  return [...theirs.filter(meeting => !isChangedHere(meeting)), ...mine.filter(isChangedHere)];
}
