import type { PageNotice } from '../page_notice.ts';

const permissions = { granted: 'allowed', default: 'askable', denied: 'refused' } as const;

export class PageNotices {
  get permission() {
    if ('Notification' in window) return permissions[Notification.permission];
    // Only iPhones know `standalone`; they have notices once the app is on the home screen.
    return 'standalone' in navigator ? 'homeScreen' : 'refused';
  }

  /** Some browsers do not tell when the permission changes, so they are asked when the user comes back. */
  listen(changed: () => void): void {
    navigator.permissions
      ?.query({ name: 'notifications' })
      .then(status => status.addEventListener('change', changed))
      .catch(() => {});
  }

  async ask(): Promise<void> {
    await Notification.requestPermission();
  }

  show(wanted: PageNotice, onPress: () => void): () => void {
    if (document.documentElement.dataset.device === 'browser') return showOnPhone(wanted);
    const { id, title, body, isLasting } = wanted;
    if (document.hasFocus()) return () => {};
    // Silent, since the app plays a sound of its own.
    const notice = new Notification(title, { tag: id, body, requireInteraction: isLasting, silent: true });
    notice.onclick = () => {
      window.focus();
      notice.close();
      onPress();
    };
    return () => notice.close();
  }
}

/** Shows a notice on a phone, where only the service worker can do so. The worker also takes the press. */
function showOnPhone({
  id,
  series: tag = id,
  title,
  body,
  isLasting,
  payload,
  time,
}: PageNotice): () => void {
  const ready = navigator.serviceWorker.ready;
  if (!document.hasFocus()) {
    // A lasting notice carries nothing for a press: it only says that the page rings, which nobody may hear while it is
    // out of sight.
    const data = isLasting ? null : { payload, trigger_time: time, reminder_id: id };
    const options = { tag, body, icon: '/icon_192.png', requireInteraction: isLasting, renotify: true, data };
    void ready.then(worker => worker.showNotification(title, options)).catch(console.error);
  }
  // Also closes a notice of the same item that was pushed meanwhile.
  return async () => {
    const shown = await (await ready).getNotifications({ tag });
    for (const notice of shown) if (isLasting || notice.data?.trigger_time === time) notice.close();
  };
}
