import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

export interface Lane {
  /** The number of the lane, from 0. */
  readonly lane: number;
  /** How many lanes share the width of the day. */
  readonly laneCount: number;
}

/** How the lessons of one day lie side by side where they share a period. */
export function lanesOfLessons(lessons: readonly CourseOccurrence[]): ReadonlyMap<CourseOccurrence, Lane> {
  const places = new Map<CourseOccurrence, Lane>();
  let cluster: CourseOccurrence[] = [];
  let clusterEnd = 0;
  const place = () => {
    const lanes = firstFreeLanes(cluster);
    const laneCount = Math.max(0, ...lanes) + 1;
    cluster.forEach((lesson, at) => {
      places.set(lesson, { lane: lanes[at] ?? 0, laneCount });
    });
  };
  for (const lesson of [...lessons].sort(inOrder)) {
    const { startPeriod, endPeriod } = lesson.meeting;
    if (startPeriod > clusterEnd) {
      place();
      cluster = [];
    }
    cluster.push(lesson);
    clusterEnd = Math.max(clusterEnd, endPeriod);
  }
  place();
  return places;
}

function firstFreeLanes(cluster: readonly CourseOccurrence[]): readonly number[] {
  const ends: number[] = [];
  return cluster.map(({ meeting: { startPeriod, endPeriod } }) => {
    const free = ends.findIndex(end => end < startPeriod);
    const lane = free < 0 ? ends.length : free;
    ends[lane] = endPeriod;
    return lane;
  });
}

function inOrder(a: CourseOccurrence, b: CourseOccurrence): number {
  return (
    a.meeting.startPeriod - b.meeting.startPeriod ||
    a.meeting.endPeriod - b.meeting.endPeriod ||
    (a.key < b.key ? -1 : 1)
  );
}
