import type { Cancel } from '../../base/time/clock.ts';
import type { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';

/** The window's history, as far as the back gesture needs it. */
export interface WindowHistory {
  /** The depth of the entry that is shown at the start. It is not 0 after the page was loaded anew. */
  readonly depth: number;
  push(depth: number): void;
  /** Moves by so many entries. `onMove` tells when that is done. */
  go(entries: number): void;
  /** Calls back after each move, with the depth that was given to the entry now shown, 0 for the first one. */
  onMove(call: (depth: number) => void): Cancel;
}

/**
 * Gives every page, dialog and menu an entry in the window's history, so that the back gesture closes the newest one
 * instead of leaving the app, and closing it takes the entry away again.
 */
export function closeLayersOnBack(layers: OpenLayers, history: WindowHistory): Cancel {
  let { depth } = history;
  let moving = false;

  const follow = () => {
    if (moving) return;
    const { stepsBack } = layers;
    while (depth < stepsBack) history.push(++depth);
    if (depth === stepsBack) return;
    moving = true;
    history.go(stepsBack - depth);
  };

  const endListening = layers.listen(follow);
  const endMoves = history.onMove(shown => {
    const byUser = !moving;
    moving = false;
    depth = shown;
    if (byUser) layers.closeDownTo(shown);
    follow();
  });
  return () => {
    endListening();
    endMoves();
  };
}
