interface Notice {
  readonly id: string;
  readonly title: string;
  readonly body: string;
  readonly isLasting: boolean;
}

const permissions = { granted: 'allowed', default: 'askable', denied: 'refused' } as const;

export class PageNotices {
  get permission() {
    return permissions['Notification' in window ? Notification.permission : 'denied'];
  }

  async ask(): Promise<void> {
    await Notification.requestPermission();
  }

  show({ id, title, body, isLasting }: Notice, onPress: () => void): () => void {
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
