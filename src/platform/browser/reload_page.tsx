/**
 * Loads the page again. It waits for dialogs to close: they go back in the history, and the browser would do that in
 * place of loading.
 */
export function reloadPage(): void {
  window.addEventListener('popstate', () => location.reload());
  location.reload();
}
