import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { CalendarItem } from '../../events/model/calendar_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** A list with "EXPIRES_AT ID" for each item that friends can see at the time. */
const sharedKey = 'sharedItems';
const longEnoughToRead = 4_000;

/** Tells whoever moves a shared item that its page does not follow. */
export class SharedTimes {
  constructor(private readonly services: Services) {
    services.get(changeEffectsKey).join({
      stored: (_, changes) => {
        const isMoved = changes.some(
          ({ before, after }) =>
            before instanceof CalendarItem &&
            after instanceof CalendarItem &&
            !(before.start?.equals(after.start) ?? true) &&
            this.isShared(after),
        );
        if (isMoved) this.tell();
      },
    });
  }

  /** Notes what friends can see until then. `expiresAt` is 0 for good. */
  async note(items: readonly AgendaItem[], expiresAt: number): Promise<void> {
    const lines = [...this.lines, ...items.map(({ id }) => `${expiresAt} ${familyOf(id)}`)];
    await this.services.get(deviceKey).preferences.write({ [sharedKey]: [...new Set(lines)] });
  }

  private get lines(): readonly string[] {
    const { preferences, clock } = this.services.get(deviceKey);
    return (preferences.getStrings(sharedKey) ?? []).filter(line => {
      const expiresAt = Number.parseInt(line, 10);
      return expiresAt === 0 || expiresAt > clock.instant;
    });
  }

  private isShared({ id }: CalendarItem): boolean {
    return this.lines.some(line => line.endsWith(` ${familyOf(id)}`));
  }

  private tell(): void {
    this.services
      .get(toastCenterKey)
      .showOverlayToast('分享页上还是原来的时间，需要时请重新分享', 'center', longEnoughToRead);
  }
}
