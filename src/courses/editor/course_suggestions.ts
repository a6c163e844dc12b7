/*
 * Ranks texts drawn from courses by a function such as teachersOf or locationsOf, after folding
 * those that differ only in case or outer spaces.
 */
import type { Course } from '../data/course.ts';

/** Texts that were entered in other courses already, the most frequent first. */
export function collectCourseSuggestions(
  courses: readonly Course[],
  valuesOf: (course: Course) => readonly string[],
): readonly string[] {
  const counts = new Map<string, { readonly text: string; count: number }>();
  for (const value of courses.flatMap(valuesOf)) {
    const text = value.trim();
    if (text === '') continue;
    // The key is in lower case but the first spelling met is what is shown: Smith and then smith
    // give one Smith with count 2.
    const known = counts.get(text.toLowerCase()) ?? { text, count: 0 };
    known.count += 1;
    counts.set(text.toLowerCase(), known);
  }
  return [...counts.values()]
    .sort((a, b) => b.count - a.count || (a.text < b.text ? -1 : 1))
    .map(({ text }) => text);
}

export const teachersOf = ({ teacher }: Course): readonly string[] => [teacher];

export const locationsOf = ({ defaultLocation, meetings }: Course): readonly string[] => [
  defaultLocation,
  ...meetings.map(({ location }) => location),
];
