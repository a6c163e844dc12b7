import { deviceKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** The chosen day. It belongs to the page, or to the picker, whose months show it. */
export class DaySelection extends ChangeNotifier {
  /**
   * Whether keys have moved the selection: then the cell of the day takes the focus, on whichever month page it stands.
   */
  isFocusDue = false;
  /** Whether the day was chosen as today, and still means today for who looks at it after midnight. */
  isFormerToday = false;
  private chosen: DateTime | null;

  constructor(day: DateTime | null = null) {
    super();
    this.chosen = day?.date ?? null;
  }

  get day(): DateTime | null {
    return this.chosen;
  }

  set day(day: DateTime | null) {
    this.isFormerToday = false;
    if (day?.epochDay === this.chosen?.epochDay) return;
    this.chosen = day?.date ?? null;
    this.notify();
  }

  /** The day on which something new begins. */
  newItemDay(today: DateTime): DateTime {
    return this.isFormerToday ? today : (this.chosen ?? today);
  }

  moveFocusTo(day: DateTime): void {
    this.isFocusDue = day.epochDay !== this.chosen?.epochDay;
    this.day = day;
  }
}

export const selectedDayKey = new ServiceKey<DaySelection>('selectedDay');

/** The day that the tabs 月历 and 日程 share: what is chosen in one is chosen in the other. At first it is today. */
export function sharedSelection(services: Services): DaySelection {
  const selection = services.get(selectedDayKey);
  // Asked for only here, not when the app starts: the zone of the device may not be known by then.
  selection.day ??= services.get(deviceKey).clock.today;
  return selection;
}
