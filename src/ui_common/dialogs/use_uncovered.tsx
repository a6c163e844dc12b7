import { useLayoutEffect } from 'react';

/**
 * Shows the page to screen readers as soon as what covered it closes. An open dialog hides the page from them, and
 * shows it again only once it is out of sight. By then the focus is back there, and a browser no longer hides what had
 * it while it was hidden.
 */
export function useUncovered(isOpen: boolean): void {
  useLayoutEffect(() => (isOpen ? uncover : undefined), [isOpen]);
}

function uncover(): void {
  for (const part of document.body.children) part.removeAttribute('aria-hidden');
}
