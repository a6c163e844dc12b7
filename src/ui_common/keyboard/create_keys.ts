/**
 * The keys of 新建, on every page. Browsers keep Ctrl+N for themselves but in the app's own window, where it does the
 * same; nobody keeps Alt+N.
 */
export const createKeys = 'Alt+N';
