import { useInsertionEffect, useLayoutEffect, useReducer, useState } from 'react';
import type { ViewState } from './view_state.ts';

/** Builds the state once, keeps its props current and draws the view again after each of its updates. */
export function useViewState<Props, State extends ViewState<Props>>(
  create: new (props: Props) => State,
  props: Props,
): State {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [state] = useState(() => new create(props));
  // Insertion effects are the only ones that go on while a page is hidden: they end when it is gone.
  useInsertionEffect(() => {
    state.isGone = false;
    return () => state.close();
  }, [state]);
  useLayoutEffect(() => {
    const previous = state.props;
    if (sameProps(previous, props)) return;
    state.props = props;
    state.propsChanged(previous);
  });
  // Attached before the first paint, so that nobody sees the state that `start` replaces.
  useLayoutEffect(() => state.attach(redraw), [state]);
  return state;
}

function sameProps(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const entries = Object.entries(b);
  return (
    entries.length === Object.keys(a).length &&
    entries.every(([key, value]) => Object.is((a as Record<string, unknown>)[key], value))
  );
}
