import type { Windows } from '../../platform/windows.ts';

/** 退出 in the tray. Where text would be lost, the browser asks first, and brings the window forward for it. */
export async function mayQuit(
  windows: Pick<Windows, 'close' | 'isConnected'>,
  wouldLoseText: boolean,
): Promise<boolean> {
  if (!wouldLoseText) {
    // The app has ended behind it by then, with all saved.
    windows.isConnected.listen(() => windows.close());
    return true;
  }
  return new Promise(resolve => {
    // Nothing runs while the user is asked. Unless they stay, the page is gone right after.
    const stay = () => setTimeout(() => setTimeout(() => resolve(false), 1_000));
    window.addEventListener('beforeunload', stay, { once: true });
    windows.close();
  });
}
