import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';

export const copiedTextTitle = '检测到剪贴板文本';
const shortestText = 6;
const restAfterAnswer = 10_000;

/** Offers to the assistant what was copied elsewhere. Each text is offered once until the app ends. */
export class ClipboardOffers {
  /** The text that is offered in the corner until the user answers or something newer was copied. */
  readonly offer = new ValueNotifier<string | null>(null);
  private readonly offered = new Set<string>();
  private restsUntil = 0;

  constructor(private readonly services: Services) {}

  /** Looks for a copied text when the window has come to the front. */
  async look(): Promise<void> {
    if (this.services.get(deviceKey).clock.instant < this.restsUntil) return;
    const text = await this.readCopiedText();
    if (text !== null && this.isFirstOffer(text)) this.offer.value = text;
  }

  answer(isAccepted: boolean): void {
    const text = this.offer.value;
    this.offer.value = null;
    this.restsUntil = this.services.get(deviceKey).clock.instant + restAfterAnswer;
    if (text !== null && isAccepted) this.services.get(assistantEntryKey).showAIPopover({ text });
  }

  /**
   * Offers a copied text when the assistant is opened. `written` reads its field: whoever types on at once is not
   * interrupted.
   */
  async offerInPanel(written: () => string): Promise<string | null> {
    const before = written();
    const text = await this.readCopiedText();
    if (text === null || text === before.trim() || written() !== before || !this.isFirstOffer(text)) {
      return null;
    }
    const isAccepted = await this.services.get(presenterKey).showConfirmDialog({
      title: copiedTextTitle,
      message: text,
      confirmLabel: '填入输入框',
      cancelLabel: '忽略',
      isSudden: true,
    });
    return isAccepted ? text : null;
  }

  /** Never offers this text: it was copied before the user wanted offers. */
  pass(text: string): void {
    this.offered.add(text.trim());
  }

  private isFirstOffer(text: string): boolean {
    const isFirst = !this.offered.has(text);
    this.pass(text);
    return isFirst;
  }

  private async readCopiedText(): Promise<string | null> {
    const { services } = this;
    const isWanted = services.get(appSettingsKey).autoWatchClipboard;
    if (!isWanted || !services.get(assistantEntryKey).isOffered.value) return null;
    const { clipboard } = services.get(deviceKey);
    // The window may be behind another one again, and then nothing can be read.
    const text = (await clipboard.read().catch(() => null))?.text.trim() ?? '';
    const isOwn = withoutBlanks(text) === withoutBlanks(clipboard.copiedHere);
    return text.length < shortestText || isOwn ? null : text;
  }
}

/** Browsers copy line breaks in several ways, so texts are compared without them. */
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
