import { type RefObject, useLayoutEffect } from 'react';

/** An open dialog hides all that lies beside it from screen readers, again with each one that opens or closes. */
export function useHeardOverDialogs(region: RefObject<Element | null>): void {
  useLayoutEffect(() => {
    const { current } = region;
    if (!current) return;
    const show = () => current.removeAttribute('aria-hidden');
    const observer = new MutationObserver(show);
    observer.observe(current, { attributeFilter: ['aria-hidden'] });
    show();
    return () => observer.disconnect();
  }, [region]);
}
