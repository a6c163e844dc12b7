import type { PageNotices } from '../../app_state/page_notices.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { Sounds } from '../../app_state/sounds.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { noticeNameOf } from '../../platform/pushed_reminder.ts';
import type { PlannedReminder, Reminders } from '../../platform/reminders.ts';

export const windowNoticesKey = new ServiceKey<WindowNotices>('windowNotices');

/** Help for whoever has opened the app as a page of an iPhone's browser. */
export const homeScreenHelp = {
  title: '添加到主屏幕，才能收到通知',
  text: '点浏览器的分享按钮，选“添加到主屏幕”，再从那里打开并登录。在这里写过内容的话，先在这里登录同一个账号，才能带过去。',
};

/**
 * Where the user allows it, this window shows the notices of the desktop in place of the device: only then does a press
 * bring it to the front.
 */
export class WindowNotices {
  /** Whether the browser lets this window show notices, as of the last look. */
  readonly permission = new ValueNotifier<PageNotices['permission']>('refused');
  private readonly shown = new Map<string, Cancel>();
  private closeMissed: Cancel = () => {};

  constructor(
    private readonly page: PageNotices | null,
    private readonly sounds: Pick<Sounds, 'isMuted'> | null,
    private readonly reminders: Pick<Reminders, 'takeRinging'>,
  ) {}

  /** Whether notices need the app on the home screen: on iPhones, the pages of a browser get none. */
  get needHomeScreen(): boolean {
    return this.page?.permission === 'homeScreen';
  }

  start(): void {
    this.sounds?.isMuted.listen(() => this.look());
    this.page?.listen(() => this.look());
    this.look();
  }

  /** Looks at the permission again: the user may have changed it elsewhere. */
  look(): void {
    this.permission.value = this.page?.permission ?? 'refused';
    this.reminders
      .takeRinging({
        notices: this.permission.value === 'allowed',
        sounds: this.sounds?.isMuted.value === false,
      })
      .catch(error => console.error('[WindowNotices]', error));
  }

  /** Asks for the permission. Browsers allow that only after a press of the user's. */
  async ask(): Promise<void> {
    if (this.page?.permission === 'askable') await this.page.ask();
    this.look();
  }

  /** Shows one notice for all that was missed. Whoever is at work in the window reads it there. */
  tellMissed({ title, body }: Pick<PlannedReminder, 'title' | 'body'>): void {
    this.closeMissed();
    if (this.page?.permission !== 'allowed') return;
    const notice = { id: 'missed', title, body, isLasting: false, payload: '', time: 0 };
    this.closeMissed = this.page.show(notice, () => {});
  }

  /** Shows notices for what rings, and takes away all others. */
  follow(ringing: readonly PlannedReminder[], onPress: (reminder: PlannedReminder) => void): void {
    const ids = new Set(ringing.map(({ id }) => id));
    for (const [id, close] of this.shown) {
      if (ids.has(id)) continue;
      close();
      this.shown.delete(id);
    }
    if (this.page?.permission !== 'allowed') return;
    for (const reminder of ringing) {
      if (this.shown.has(reminder.id)) continue;
      const { id, title, body, payload, time, isContinuous: isLasting, pushName } = reminder;
      const series = pushName && noticeNameOf(pushName);
      const notice = { id, series, title, body, isLasting, payload, time };
      this.shown.set(
        reminder.id,
        this.page.show(notice, () => onPress(reminder)),
      );
    }
  }
}
