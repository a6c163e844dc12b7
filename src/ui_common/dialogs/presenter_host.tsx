import { useEffect, useState, useSyncExternalStore } from 'react';
import { useService } from '../state/services_context.tsx';
import type { LayerView } from './layer_view.tsx';
import { presenterKey } from './presenter.ts';

/** Draws what the presenter shows. Stands once, at the root of the app. */
export function PresenterHost() {
  const presenter = useService(presenterKey);
  const layers = useSyncExternalStore(
    changed => presenter.listen(changed),
    () => presenter.layers,
  );
  const isNeeded = layers.length > 0;
  const [View, setView] = useState<typeof LayerView | null>(null);

  // Fetched when the first page is done, or asked for. `lazy` would hold back the first menu for 300 ms.
  useEffect(() => {
    const load = async () => {
      const loaded = await import('./layer_view.tsx');
      setView(() => loaded.LayerView);
    };
    if (isNeeded) void load();
    const waiting = requestIdleCallback(load);
    return () => cancelIdleCallback(waiting);
  }, [isNeeded]);

  return (
    View &&
    layers.map(layer => <View key={layer.id} layer={layer} onExited={() => presenter.forget(layer.id)} />)
  );
}
