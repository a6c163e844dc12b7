import { areLoaded } from '../../../app_state/data_store.ts';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { TabController } from '../../../ui_common/segments/tab_controller.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import type { SpecialDayKind } from '../../form/special_day_kind.ts';
import { findSpecialDay, specialDayChanges, specialDaysOf } from '../find_special_days.ts';
import type { SpecialDayCard } from '../texts/special_day_texts.ts';

export const listedKinds = ['birthday', 'anniversary', 'countdown'] as const;

type Lists = Readonly<Record<SpecialDayKind, readonly SpecialDayCard[]>>;

export interface SpecialDaysPageInput {
  readonly services: Services;
  /** The kind whose list is shown first. */
  readonly kind: SpecialDayKind;
}

/**
 * State of the lists of birthdays, anniversaries and countdowns. It knows which day of each is open beside its list.
 */
export class SpecialDaysPageState extends ViewState<SpecialDaysPageInput> {
  readonly tabs = new TabController(listedKinds.indexOf(this.props.kind));
  /** The lists; null until all events have been read. */
  lists: Lists | null = null;
  listWidth = this.props.services.get(appSettingsKey).specialDayListWidth;
  private readonly openIds = new Map<SpecialDayKind, string>();

  get kind(): SpecialDayKind {
    return listedKinds[this.tabs.index.value] ?? 'birthday';
  }

  /** Id of the open day in the list that is shown. Null only while that list is empty. */
  get openId(): string | null {
    return this.openIds.get(this.kind) ?? null;
  }

  override start(): void {
    this.listen(specialDayChanges(this.props.services), () => this.reload());
    this.listen(this.tabs.index, () => this.update());
    for (const [kind, id] of this.openIds) {
      // What went while nobody looked needs no word.
      if (!findSpecialDay(this.props.services, id)) this.openIds.delete(kind);
    }
    if (this.lists) this.reload();
    else void this.showLoaded();
  }

  setListWidth(specialDayListWidth: number): void {
    this.update(() => {
      this.listWidth = specialDayListWidth;
    });
    this.props.services.get(appSettingsKey).change({ specialDayListWidth });
  }

  open(id: string): void {
    this.update(() => this.openIds.set(this.kind, id));
  }

  /** Closes the open day. The first of its list takes its place. */
  closeOpen(): void {
    this.openIds.delete(this.kind);
    this.reload();
  }

  /** Opens the day that was not in the lists before. */
  openAdded(kind: SpecialDayKind, before: Lists | null): void {
    this.reload();
    const known = new Set(before?.[kind].map(({ item }) => item.id));
    const added = this.lists?.[kind].find(({ item }) => !known.has(item.id));
    if (added) this.update(() => this.openIds.set(kind, added.item.id));
  }

  private async showLoaded(): Promise<void> {
    const { services } = this.props;
    const events = services.get(eventManagerKey);
    const isRead = await areLoaded(events);
    if (!isRead || this.lists) return;
    this.lists = { birthday: [], anniversary: [], countdown: [] };
    this.reload();
  }

  private reload(): void {
    if (!this.lists) return;
    const { services } = this.props;
    this.update(() => {
      this.lists = {
        birthday: specialDaysOf(services, 'birthday'),
        anniversary: specialDaysOf(services, 'anniversary'),
        countdown: specialDaysOf(services, 'countdown'),
      };
      for (const kind of listedKinds) {
        const [first] = this.lists[kind];
        // A day that is open stays so when others come before it. One that is deleted says so itself, and closes.
        if (first && !this.openIds.has(kind)) this.openIds.set(kind, first.item.id);
      }
    });
  }
}
