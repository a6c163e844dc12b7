import type { Windows } from '../../platform/windows.ts';

/** Answers 退出 in the tray. Where text would be lost, the browser asks first, and brings the window forward for that. */
export async function mayQuit(
  windows: Pick<Windows, 'close' | 'isConnected'>,
  wouldLoseText: boolean,
): Promise<boolean> {
  if (!wouldLoseText) {
    // When the connection ends, the app has ended with all saved, and this window can go.
    windows.isConnected.listen(() => windows.close());
    return true;
  }
  return new Promise(resolve => {
    // Nothing runs while the browser asks. Only if the user stays does this go on: else the page is gone right after.
    const stay = () => setTimeout(() => setTimeout(() => resolve(false), 1_000));
    window.addEventListener('beforeunload', stay, { once: true });
    windows.close();
  });
}
