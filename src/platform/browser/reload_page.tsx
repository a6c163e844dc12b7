/** Pages that close meanwhile go back in the history, and the browser would stay here for it. */
export function reloadPage(): void {
  window.addEventListener('popstate', () => location.reload());
  location.reload();
}
