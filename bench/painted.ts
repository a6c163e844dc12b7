import type { Locator, Page } from 'playwright-core';

/** In a page: resolves once an element with this text can be seen, with the time since the page began. */
export function whenPainted(text: string): Promise<number> {
  const isSeen = () => {
    const found = document.evaluate(
      `//*[text()="${text}"]`,
      document,
      null,
      XPathResult.ORDERED_NODE_SNAPSHOT_TYPE,
    );
    for (let index = 0; index < found.snapshotLength; index++) {
      const element = found.snapshotItem(index);
      if (!(element instanceof Element)) continue;
      const { top, bottom, height } = element.getBoundingClientRect();
      if (height > 0 && top >= 0 && bottom <= innerHeight) return true;
    }
    return false;
  };
  return new Promise(resolve => {
    requestAnimationFrame(function look() {
      if (!isSeen()) {
        requestAnimationFrame(look);
        return;
      }
      // A message comes after the frame that shows the text.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now());
      port2.postMessage(null);
    });
  });
}

/** How long a person who presses the button waits for the text. */
export async function timeFromPress(page: Page, button: string | Locator, text: string): Promise<number> {
  const wait = await page.evaluateHandle<{ time: Promise<number> }>(`({
    time: new Promise(resolve => {
      const whenPainted = ${whenPainted};
      const begin = ({ timeStamp }) => whenPainted('${text}').then(painted => resolve(painted - timeStamp));
      addEventListener('pointerup', begin, { once: true, capture: true });
    }),
  })`);
  const pressed =
    typeof button === 'string' ? page.getByRole('button', { name: button, exact: true }) : button;
  await pressed.click();
  return wait.evaluate(({ time }) => time);
}
