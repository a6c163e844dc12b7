/** Works through thousands of items, while the window draws and answers in between. */
export async function inTurns<T>(
  items: Iterable<T>,
  work: (item: T) => void,
  itemsPerTurn = 100,
): Promise<void> {
  let count = 0;
  for (const item of items) {
    if (count > 0 && count % itemsPerTurn === 0) await nextTurn();
    work(item);
    count++;
  }
}

/**
 * Lets the window draw and answer before the work goes on. It is no timer, since timers of a hidden window wait for
 * seconds, later for minutes.
 */
export function nextTurn(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
