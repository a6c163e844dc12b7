import { type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';

interface Place {
  readonly left: number;
  readonly top: number;
}

const lessonSelector = 'li[data-lesson] > button';
/** Keys that turn the week. */
const turningKeys = ['PageUp', 'PageDown', 't', 'T'];

/**
 * The lessons are one stop of Tab, and arrows lead from one to the next. When the week is turned from there, the focus goes
 * along. `isAtRest`: the days have come to where they are going.
 */
export function useLessonKeys(grid: RefObject<HTMLElement | null>, isAtRest: boolean) {
  const stop = useRef<HTMLElement>(null);
  const place = useRef<Place>({ left: 0, top: 0 });
  const goesAlong = useRef(false);

  function stopAt(lesson: HTMLElement | undefined): void {
    if (stop.current) stop.current.tabIndex = -1;
    stop.current = lesson ?? null;
    if (lesson) lesson.tabIndex = 0;
  }

  // This runs after each drawing, which may bring other lessons.
  useEffect(() => {
    const element = grid.current;
    if (!element || !isAtRest) return;
    const lessons = lessonsInSight(element);
    if (!lessons.some(lesson => lesson === stop.current)) stopAt(nearest(lessons, place.current));
    if (goesAlong.current && !lessons.some(lesson => lesson === document.activeElement)) {
      goesAlong.current = false;
      // A week without lessons, too, is a place from which keys lead on.
      element.tabIndex = -1;
      (stop.current ?? element).focus();
    }
  });

  return {
    onFocus({ target }: { readonly target: HTMLElement }) {
      if (!target.matches(lessonSelector)) return;
      stopAt(target);
      place.current = placeOf(target);
    },
    onBlur({ target }: { readonly target: HTMLElement }) {
      if (!grid.current || isInSight(target, grid.current)) goesAlong.current = false;
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const { key, target, ctrlKey, metaKey, altKey } = event;
      if (ctrlKey || metaKey || altKey || !(target instanceof HTMLElement) || !grid.current) return;
      if (turningKeys.includes(key)) goesAlong.current = true;
      if (!key.startsWith('Arrow') || !target.matches(lessonSelector)) return;
      event.preventDefault();
      nextLesson(lessonsInSight(grid.current), target, key)?.focus();
    },
  };
}

function lessonsInSight(grid: HTMLElement): readonly HTMLElement[] {
  const lessons = grid.querySelectorAll<HTMLElement>(lessonSelector);
  return [...lessons].filter(lesson => isInSight(lesson, grid));
}

/**
 * Whether a lesson is in sight. The days beside the week are inert. So is the whole page below a dialog, which is
 * something else.
 */
function isInSight(element: HTMLElement, grid: HTMLElement): boolean {
  const day = element.closest('[inert]');
  return day === null || !grid.contains(day);
}

function placeOf(lesson: HTMLElement): Place {
  const { left, top } = lesson.getBoundingClientRect();
  return { left: Math.round(left), top: Math.round(top) };
}

function nextLesson(
  lessons: readonly HTMLElement[],
  from: HTMLElement,
  key: string,
): HTMLElement | undefined {
  const here = placeOf(from);
  const day = from.closest('ul');
  const ahead = lessons.filter(lesson => {
    const { left, top } = placeOf(lesson);
    if (key === 'ArrowLeft') return left < here.left;
    if (key === 'ArrowRight') return left > here.left;
    return lesson.closest('ul') === day && (key === 'ArrowUp' ? top < here.top : top > here.top);
  });
  return nearest(ahead, here);
}

/** The lesson at about the same time on the nearest day. */
function nearest(lessons: readonly HTMLElement[], { left, top }: Place): HTMLElement | undefined {
  const distances = lessons.map(lesson => {
    const place = placeOf(lesson);
    return { lesson, across: Math.abs(place.left - left), along: Math.abs(place.top - top) };
  });
  return distances.sort((a, b) => a.across - b.across || a.along - b.along)[0]?.lesson;
}
