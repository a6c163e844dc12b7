import { useLayoutEffect } from 'react';
import { useService } from '../state/services_context.tsx';
import { useFetched } from '../state/use_fetched.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import { presenterKey } from './presenter.ts';

export const fetchLayerView = async () => (await import('./layer_view.tsx')).LayerView;

/** Draws what the presenter shows. Stands once, at the root of the app. */
export function PresenterHost() {
  const presenter = useService(presenterKey);
  const layers = useNotifier(presenter, () => presenter.layers);
  const View = useFetched(fetchLayerView, layers.length > 0);
  const newest = View && layers.at(-1);
  useLayoutEffect(() => {
    if (newest) presenter.drawn(newest.id);
  }, [presenter, newest]);
  return (
    View &&
    layers.map(layer => <View key={layer.id} layer={layer} onExited={() => presenter.forget(layer.id)} />)
  );
}
