import { appMomentsKey } from '../../../app_state/app_moments.ts';
import type { Services } from '../../../app_state/services.ts';
import type { Cancel } from '../../../base/time/clock.ts';
import type { WidgetKind, WidgetSize } from '../kinds/widget_content.ts';

/** It belongs to this run of the app: the next one has another address. */
const storageKey = 'openWidget';

/** A widget closes with the window that draws it. Where another window takes over, that one has it again. */
export function handOverWidget(services: Services, kind: WidgetKind, size: WidgetSize): Cancel {
  const note = () => localStorage.setItem(storageKey, JSON.stringify([kind, size]));
  return services.get(appMomentsKey).join('OpenWidget', { closed: note });
}

/** What the window before had open, if any. It is told once. */
export function takeWidget(): readonly [WidgetKind, WidgetSize] | null {
  const stored = localStorage.getItem(storageKey);
  localStorage.removeItem(storageKey);
  return stored && JSON.parse(stored);
}
