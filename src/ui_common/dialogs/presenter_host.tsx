import { lazy, Suspense, useSyncExternalStore } from 'react';
import { useService } from '../state/services_context.tsx';
import { presenterKey } from './presenter.ts';

// Fetched with the first dialog or menu.
const LayerView = lazy(async () => ({ default: (await import('./layer_view.tsx')).LayerView }));

/** Draws what the presenter shows. Stands once, at the root of the app. */
export function PresenterHost() {
  const presenter = useService(presenterKey);
  const layers = useSyncExternalStore(
    changed => presenter.listen(changed),
    () => presenter.layers,
  );
  return layers.map(layer => (
    <Suspense key={layer.id}>
      <LayerView layer={layer} onExited={() => presenter.forget(layer.id)} />
    </Suspense>
  ));
}
