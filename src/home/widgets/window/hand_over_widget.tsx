import { appMomentsKey } from '../../../app_state/app_moments.ts';
import type { Services } from '../../../app_state/services.ts';
import type { Cancel } from '../../../base/time/clock.ts';
import type { WidgetKind, WidgetSize } from '../kinds/widget_content.ts';

/**
 * Where the open widget is noted for another window. The next run of the app has another address, and so does not find
 * it.
 */
const storageKey = 'openWidget';

/**
 * Notes the open widget when this window gives up its place: the widget closes with it, and the window that takes over
 * opens it again.
 */
export function handOverWidget(services: Services, kind: WidgetKind, size: WidgetSize): Cancel {
  const note = () => localStorage.setItem(storageKey, JSON.stringify([kind, size]));
  return services.get(appMomentsKey).join('OpenWidget', { closed: note });
}

/** The widget that the window before this one had open, if any. A second call gives none. */
export function takeWidget(): readonly [WidgetKind, WidgetSize] | null {
  const stored = localStorage.getItem(storageKey);
  localStorage.removeItem(storageKey);
  return stored && JSON.parse(stored);
}
