/*
 * Follows a mouse press on the grid: moves set its scroll position directly, and letting go hands
 * the distance to the state, which chooses the week to glide to.
 */
import type { Services } from '../../app_state/services.ts';
import { followPress, isMainPress } from '../../ui_common/drag/use_gestures.tsx';
import type { CourseWeekGridState } from './course_week_grid.ts';

/** A mouse turns the weeks by moving them sideways. Fingers and trackpads scroll. */
export function dragWeeks(
  press: PointerEvent,
  grid: HTMLElement,
  state: CourseWeekGridState,
  services: Services,
): void {
  if (press.pointerType !== 'mouse' || !isMainPress(press)) return;
  // Week and scroll position are those at the press, since both change during the drag. Pressed at
  // 500 and moved to 440, the distance is -60: the grid scrolls 60 further, and the end turns to
  // the next week.
  const { weekInSight } = state;
  const { scrollLeft } = grid;
  let distance = 0;
  const gesture = {
    rest: 0,
    cursor: 'grabbing',
    isScrolling: true,
    begin: () => state.strip.hold(),
    move({ left }: { readonly left: number }) {
      distance = left - press.clientX;
      grid.scrollLeft = scrollLeft - distance;
    },
    end: () => state.turnFrom(weekInSight, distance),
    // A distance of 0 is below the least one that turns, so the days glide back to where they
    // were.
    cancel: () => state.turnFrom(weekInSight, 0),
  };
  followPress(press, gesture, services);
}
