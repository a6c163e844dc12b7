import { type ComponentType, useEffect, useState } from 'react';
import { fetchSurely } from '../../platform/browser/fetch_surely.tsx';

/**
 * A component in a file of its own that the first page can do without: null until it is needed and there. `lazy`
 * would hold it back for 300 ms, even when its file is there already.
 */
export function useFetched<Props>(
  fetchComponent: () => Promise<ComponentType<Props>>,
  isNeeded: boolean,
): ComponentType<Props> | null {
  const [component, setComponent] = useState<ComponentType<Props> | null>(null);
  useEffect(() => {
    if (!isNeeded) return;
    fetchSurely(fetchComponent).then(
      fetched => setComponent(() => fetched),
      // This is no failure to tell the user of: the app may just be ending.
      error => console.error('[useFetched]', error),
    );
  }, [fetchComponent, isNeeded]);
  return component;
}
