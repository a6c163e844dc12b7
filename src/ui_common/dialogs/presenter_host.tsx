import { useEffect, useLayoutEffect } from 'react';
import { useService } from '../state/services_context.tsx';
import { useFetched } from '../state/use_fetched.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import { presenterKey } from './presenter.ts';

export const fetchLayerView = async () => (await import('./layer_view.tsx')).LayerView;

/** Draws the layers of the presenter. Stands once, at the root of the app. */
export function PresenterHost() {
  const presenter = useService(presenterKey);
  const layers = useNotifier(presenter, () => presenter.layers);
  const View = useFetched(fetchLayerView, layers.length > 0);
  const newest = View && layers.at(-1);
  useLayoutEffect(() => {
    // The time of a new event can be compared with that of presses.
    if (newest) presenter.drawn(new Event('drawn').timeStamp);
  }, [presenter, newest]);
  useEffect(() => {
    const listening = new AbortController();
    const press = ({ timeStamp }: Event) => presenter.pressed(timeStamp);
    for (const type of ['pointerdown', 'click', 'keydown']) {
      window.addEventListener(type, press, { capture: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, [presenter]);
  return (
    View &&
    layers.map(layer => <View key={layer.id} layer={layer} onExited={() => presenter.forget(layer.id)} />)
  );
}
