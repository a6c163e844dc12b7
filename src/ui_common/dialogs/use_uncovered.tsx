import { useLayoutEffect } from 'react';

/**
 * For whatever covers the page. An open dialog hides what lies behind it from screen readers, and shows it again only once it
 * is out of sight. By then the focus is back there, and a browser no longer hides what had it while it was hidden.
 */
export function useUncovered(isOpen: boolean): void {
  useLayoutEffect(() => (isOpen ? uncover : undefined), [isOpen]);
}

function uncover(): void {
  for (const part of document.body.children) part.removeAttribute('aria-hidden');
}
