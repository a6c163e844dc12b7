/** The kind of message in which the service worker tells what was pressed. */
const pressed = 'pressed';

/** Pushes to a phone's browser. All of it needs the service worker. */
export class PhonePushes {
  private readonly workers = navigator.serviceWorker;

  /**
   * The address at which the service reaches this phone. Null where the user has not allowed notices, or the browser
   * has no pushes.
   */
  async subscribe(key: string): Promise<string | null> {
    const { pushManager } = await this.workers.ready;
    if (!pushManager || Notification.permission !== 'granted') return null;
    let subscription = await pushManager.getSubscription();
    const known = subscription?.options.applicationServerKey;
    if (known && textOf(known) !== key) {
      // A subscription with another key is useless: the service has lost the key for it.
      await subscription?.unsubscribe();
      subscription = null;
    }
    subscription ??= await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: key });
    return JSON.stringify(subscription);
  }

  /** Ends the pushes and removes the notices that are shown: they may name what the next user must not read. */
  async unsubscribe(): Promise<void> {
    const worker = await this.workers.ready;
    for (const notice of await worker.getNotifications()) notice.close();
    await (await worker.pushManager?.getSubscription())?.unsubscribe();
  }

  /**
   * Has the service worker send requests once there is a network. False where the browser does nothing for an app that
   * is closed.
   */
  sendLater(requests: readonly object[]): boolean {
    void this.workers.ready.then(({ active }) => active?.postMessage({ unsentReminders: requests }));
    return 'SyncManager' in window;
  }

  async findNotices() {
    const notices = await (await this.workers.ready).getNotifications();
    return notices.map(notice => ({ fields: { ...notice.data }, close: () => notice.close() }));
  }

  /** Tells which notices are pressed, including those that were pressed before the page was there. */
  listen(open: (pressed: Readonly<Record<string, unknown>>) => void): void {
    const ask = async () => (await this.workers.ready).active?.postMessage(pressed);
    this.workers.addEventListener('message', ({ data }) => {
      if (data === pressed) void ask();
      else if (typeof data === 'object' && data) open(data);
    });
    this.workers.startMessages();
    void ask();
  }
}

/** A key in the form in which the service gives it. */
function textOf(key: ArrayBuffer): string {
  const text = btoa(String.fromCharCode(...new Uint8Array(key)));
  return text.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}
