import type { MouseEvent } from 'react';
import type { LessonTileProps } from './grid_props.ts';
import { LessonButton } from './lesson_button.tsx';

/** A lesson in the week of a phone. A long press adjusts it. */
export function CourseLessonTile({ lesson, when, display, actions: { open, adjust } }: LessonTileProps) {
  const openMenu = (event: MouseEvent) => {
    event.preventDefault();
    adjust?.(lesson);
  };
  return (
    <LessonButton
      {...{ lesson, when, display }}
      onClick={() => open(lesson)}
      onContextMenu={adjust && openMenu}
    />
  );
}
