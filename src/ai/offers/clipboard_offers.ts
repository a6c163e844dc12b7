import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { whenUndisturbed } from '../../ui_common/dialogs/when_undisturbed.ts';

const shortestText = 6;
const restAfterAnswer = 10_000;

/** Offers to the assistant what was copied elsewhere, each text once. What it has offered, it knows until the app ends. */
export class ClipboardOffers {
  private readonly offered = new Set<string>();
  private isLooking = false;
  private restsUntil = 0;

  constructor(private readonly services: Services) {}

  /** The window has come to the front. */
  async lookWhenUndisturbed(): Promise<void> {
    const { clock } = this.services.get(deviceKey);
    if (this.isLooking || clock.instant < this.restsUntil) return;
    this.isLooking = true;
    try {
      await whenUndisturbed(this.services);
      const text = await this.readNewText();
      if (text === null || !(await this.ask(text, '在 AI 中使用'))) return;
      this.services.get(assistantEntryKey).showAIPopover({ text });
    } finally {
      this.isLooking = false;
    }
  }

  /** The assistant was opened. `written` is what its field holds: whoever types on at once is not interrupted. */
  async offerInPanel(written: () => string): Promise<string | null> {
    const before = written();
    const text = await this.readNewText();
    if (text === null || text === before.trim() || written() !== before) return null;
    return (await this.ask(text, '填入输入框')) ? text : null;
  }

  /** What lies there before the user wants offers is none. */
  pass(text: string): void {
    this.offered.add(text.trim());
  }

  private async readNewText(): Promise<string | null> {
    const { services } = this;
    const isWanted = services.get(appSettingsKey).autoWatchClipboard;
    if (!isWanted || !services.get(assistantEntryKey).isOffered.value) return null;
    const { clipboard } = services.get(deviceKey);
    // The window may be behind another one again, and then nothing can be read.
    const text = (await clipboard.read().catch(() => null))?.text.trim() ?? '';
    const isOwn = withoutBlanks(text) === withoutBlanks(clipboard.copiedHere);
    return text.length < shortestText || isOwn || this.offered.has(text) ? null : text;
  }

  private async ask(text: string, confirmLabel: string): Promise<boolean> {
    this.pass(text);
    const isAccepted = await this.services.get(presenterKey).showConfirmDialog({
      title: '检测到剪贴板文本',
      message: text,
      confirmLabel,
      cancelLabel: '忽略',
      isSudden: true,
    });
    this.restsUntil = this.services.get(deviceKey).clock.instant + restAfterAnswer;
    return isAccepted;
  }
}

/** Browsers copy line breaks in several ways. */
function withoutBlanks(text: string): string {
  return text.replace(/\s+/g, '');
}

const clipboardOffersKey = new ServiceKey<ClipboardOffers>('clipboardOffers');

export function clipboardOffers(services: Services): ClipboardOffers {
  const known = services.find(clipboardOffersKey);
  if (known) return known;
  const offers = new ClipboardOffers(services);
  services.provide(clipboardOffersKey, offers);
  return offers;
}
