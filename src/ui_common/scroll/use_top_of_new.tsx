import { type UIEvent, useLayoutEffect, useRef } from 'react';

/**
 * Shows another list from its top, whatever scrolls in the element that gets the listener. `scope` names what is
 * listed; who comes back to a page finds it where they left it.
 */
export function useTopOfNew(scope: string): (event: UIEvent<HTMLElement>) => void {
  const scrolled = useRef(new Set<Element>());
  const former = useRef(scope);
  useLayoutEffect(() => {
    if (former.current === scope) return;
    former.current = scope;
    // All of them are sent there: to ask each where it is would have all of them laid out at once.
    for (const element of scrolled.current) element.scrollTo({ top: 0 });
    scrolled.current.clear();
  }, [scope]);
  return ({ target }) => {
    if (target instanceof Element) scrolled.current.add(target);
  };
}
