import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { Course } from '../../courses/data/course.ts';
import type { CourseManager } from '../../courses/data/course_manager.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import type { QueryResult } from '../conversation/action_request.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';

const encoder = new TextEncoder();
const sizeOf = (value: unknown) => encoder.encode(JSON.stringify(value)).length;
const smallestRoom = 256;

/** Keeps what fits into a request. `omitted_counts` says how much is missing of each list. */
export function budgetCourseSections(sections: JsonObject, maxBytes = 30_000): JsonObject {
  const kept: Record<string, unknown> = {};
  const omitted: Record<string, number> = {};
  for (const [name, value] of Object.entries(sections)) {
    const room = maxBytes - sizeOf(kept);
    if (room < smallestRoom) omitted[name] = 1;
    else if (Array.isArray(value)) {
      const limits = { maxTotalBytes: room, maxFieldChars: 1000 };
      const { items, omitted_count: count } = truncateItemsForService(value, limits);
      kept[name] = items;
      if (count > 0) omitted[name] = count;
    } else if (sizeOf(value) < room) kept[name] = value;
    else omitted[name] = 1;
  }
  return Object.keys(omitted).length > 0 ? { ...kept, omitted_counts: omitted } : kept;
}

/**
 * All terms and their courses, for the service. Courses of the term that the user speaks of are the last to be left
 * out.
 */
export function courseContextForService(
  courses: CourseManager,
  recentEntities: readonly JsonObject[],
  current: Timetable | null,
): JsonObject {
  const { timetables } = courses;
  const inOrder = [...timetables].sort((a, b) => Number(b === current) - Number(a === current));
  const toJson = (entity: Timetable | Course) => entity.toJson();
  const terms = budgetCourseSections({ timetables: timetables.map(toJson) }, 16_000);
  const courseList = inOrder.flatMap(({ uuid }) => courses.coursesOfTimetable(uuid)).map(toJson);
  const withCourses = budgetCourseSections({ courses: courseList }, 48_000);
  const recentLimits = { maxTotalBytes: 12_000, maxItems: 8, maxFieldChars: 1000 };
  return {
    selected_timetable_uuid: current?.uuid ?? null,
    ...terms,
    ...withCourses,
    omitted_counts: { ...asObject(terms.omitted_counts), ...asObject(withCourses.omitted_counts) },
    recent_results: truncateItemsForService(recentEntities, recentLimits),
  };
}

/** Remembers a result with all its data, so that a later question can refer to it. */
export function courseMemory(result: JsonObject): QueryResult {
  return { targetEntityType: 'course', data: budgetCourseSections(result, 4000) };
}

function asObject(value: unknown): JsonObject {
  return isJsonObject(value) ? value : {};
}
