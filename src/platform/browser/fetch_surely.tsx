declare global {
  interface Window {
    /** Made by `assets/public/first_moment.js` where a network lies between the page and its files. */
    fetchSurely?: <T>(fetchFile: () => Promise<T>) => Promise<T>;
  }
}

/** Fetches a file of the app. On a phone it tries again when the network breaks for a while. */
export function fetchSurely<T>(fetchFile: () => Promise<T>): Promise<T> {
  return window.fetchSurely?.(fetchFile) ?? fetchFile();
}
