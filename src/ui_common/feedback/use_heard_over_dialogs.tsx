import { type RefObject, useLayoutEffect } from 'react';

export function useHeardOverDialogs(region: RefObject<Element | null>): void {
  useLayoutEffect(() => (region.current ? keepHeard(region.current) : undefined), [region]);
}

/**
 * Lets a screen reader go on reading a region. An open dialog hides all that lies beside it, again with each one that
 * opens or closes.
 */
export function keepHeard(region: Element): () => void {
  const show = () => region.removeAttribute('aria-hidden');
  const observer = new MutationObserver(show);
  observer.observe(region, { attributeFilter: ['aria-hidden'] });
  show();
  return () => observer.disconnect();
}
