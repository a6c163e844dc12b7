import { useEffect } from 'react';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import type { CourseTimetablePage } from './timetable_page.ts';

const typedIn = 'input:not([type="radio"]), textarea, select, [contenteditable]';

/**
 * ← and → turn the weeks, like Page Up and Page Down, which also do so from the lessons. T leads back to today.
 */
export function useTimetableKeys(page: CourseTimetablePage): void {
  useEffect(() => {
    const actions: Readonly<Record<string, () => void>> = {
      ArrowLeft: () => page.stepWeek(-1),
      ArrowRight: () => page.stepWeek(1),
      PageUp: () => page.stepWeek(-1),
      PageDown: () => page.stepWeek(1),
      t: () => page.goToToday(),
      T: () => page.goToToday(),
    };
    // For somebody who has come to a choice with Tab, the arrows belong to the choice. After a press of the mouse they
    // turn the weeks.
    let isByTab = false;
    const press = (event: KeyboardEvent) => {
      const { key, target, ctrlKey, metaKey, altKey } = event;
      if (key === 'Tab') isByTab = true;
      const act = actions[key];
      if (!act || ctrlKey || metaKey || altKey || event.defaultPrevented) return;
      // In the view of days, these keys scroll the lessons.
      if (key.startsWith('Page') && page.viewMode === 'day') return;
      const isMeant = (selector: string) => target instanceof Element && target.closest(selector) !== null;
      if (isMeant(typedIn) || (isByTab && isMeant('[role="radiogroup"]'))) return;
      if (page.props.services.get(openLayersKey).coversHome) return;
      event.preventDefault();
      act();
    };
    const pressByHand = () => {
      isByTab = false;
    };
    window.addEventListener('keydown', press);
    window.addEventListener('pointerdown', pressByHand);
    return () => {
      window.removeEventListener('keydown', press);
      window.removeEventListener('pointerdown', pressByHand);
    };
  }, [page]);
}
