import { useCallback, useSyncExternalStore } from 'react';
import type { Listenable } from '../../base/change/change_notifier.ts';

/**
 * The value of a notifier, or what `read` gives of one without a value. Draws the view again when that becomes another
 * one, so `read` must not build a new object each time.
 */
export function useNotifier<T>(notifier: Listenable & { readonly value: T }): T;
export function useNotifier<T>(notifier: Listenable, read: () => T): T;
export function useNotifier<T>(notifier: Listenable & { readonly value?: T }, read?: () => T): T | undefined {
  const listen = useCallback((changed: () => void) => notifier.listen(changed), [notifier]);
  return useSyncExternalStore(listen, read ?? (() => notifier.value));
}
