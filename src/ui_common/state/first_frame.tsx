/** Milliseconds to wait at most: a window that nobody sees draws nothing. */
const longestWait = 1_000;

let drawn: Promise<void> | null = null;

/** Resolves when the app can be seen. What is fetched or run before would hold that up. */
export function firstFrame(): Promise<void> {
  drawn ??= new Promise(resolve => {
    const observer = new PerformanceObserver(list => {
      if (list.getEntriesByName('first-contentful-paint').length > 0) resolve();
    });
    observer.observe({ type: 'paint', buffered: true });
    setTimeout(resolve, longestWait);
  });
  return drawn;
}

/** Resolves when the app can be seen, and nothing more urgent is to be done. */
export async function idleAfterFirstFrame(): Promise<void> {
  await firstFrame();
  await new Promise(resolve => requestIdleCallback(resolve, { timeout: longestWait }));
}
