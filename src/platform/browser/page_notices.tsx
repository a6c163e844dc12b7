interface Notice {
  readonly id: string;
  readonly series?: string | undefined;
  readonly title: string;
  readonly body: string;
  readonly isLasting: boolean;
  readonly payload: string;
  readonly time: number;
}

const permissions = { granted: 'allowed', default: 'askable', denied: 'refused' } as const;

export class PageNotices {
  get permission() {
    if ('Notification' in window) return permissions[Notification.permission];
    // Only iPhones know this word.
    return 'standalone' in navigator ? 'homeScreen' : 'refused';
  }

  /** Browsers that do not tell are asked when the user comes back. */
  listen(changed: () => void): void {
    navigator.permissions
      ?.query({ name: 'notifications' })
      .then(status => status.addEventListener('change', changed))
      .catch(() => {});
  }

  async ask(): Promise<void> {
    await Notification.requestPermission();
  }

  show(wanted: Notice, onPress: () => void): () => void {
    if (document.documentElement.dataset.device === 'browser') return showOnPhone(wanted);
    const { id, title, body, isLasting } = wanted;
    if (document.hasFocus()) return () => {};
    // What it is about has a sound of its own.
    const notice = new Notification(title, { tag: id, body, requireInteraction: isLasting, silent: true });
    notice.onclick = () => {
      window.focus();
      notice.close();
      onPress();
    };
    return () => notice.close();
  }
}

/** There only the service worker can show notices, and it takes the press. */
function showOnPhone({ id, series: tag = id, title, body, isLasting, payload, time }: Notice): () => void {
  const ready = navigator.serviceWorker.ready;
  if (!document.hasFocus()) {
    // Nobody may hear a page that is not in sight.
    const data = isLasting ? null : { payload, trigger_time: time, reminder_id: id };
    const options = { tag, body, icon: '/icon_192.png', requireInteraction: isLasting, renotify: true, data };
    void ready.then(worker => worker.showNotification(title, options)).catch(console.error);
  }
  // Also one that was pushed meanwhile.
  return async () => {
    const shown = await (await ready).getNotifications({ tag });
    for (const notice of shown) if (isLasting || notice.data?.trigger_time === time) notice.close();
  };
}
