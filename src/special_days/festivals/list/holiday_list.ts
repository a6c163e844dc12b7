import { deviceKey } from '../../../app_state/device_services.ts';
import type { HolidayType } from '../../../app_state/enumerations.ts';
import type { Services } from '../../../app_state/services.ts';
import { KeywordMatcher } from '../../../base/text/keyword_matcher.ts';
import type { HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { compareHolidays } from '../../../calendar_core/festivals/holiday_order.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { tellNotStored } from '../../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { TabController } from '../../../ui_common/segments/tab_controller.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';

export const holidayTabs = [
  { type: 'solar', label: '公历' },
  { type: 'lunar', label: '农历' },
  { type: 'variation', label: '动态' },
] as const;

/** How long a row that was switched stays in its old place, and how long it takes to leave it. */
export const moveMilliseconds = { pause: 350, leave: 500 };

interface HolidayListProps {
  readonly services: Services;
}

export interface ListedHoliday {
  readonly holiday: HolidayItem;
  readonly isEnabled: boolean;
  /** Where the row goes from here. Null unless the festival was just switched on or off. */
  readonly move: 'up' | 'down' | null;
}

/** State of 节日管理: all festivals, and which of them are on the calendar. */
export class HolidayListState extends ViewState<HolidayListProps> {
  readonly tabs = new TabController();
  /** The words of the search. Null while the user does not search. */
  search: string | null = null;
  /** Festivals that were just switched on or off, by their ids. They stay in their old places until they have moved. */
  private readonly switched = new Map<number, boolean>();

  private get holidays() {
    return this.props.services.get(holidayManagerKey);
  }

  override start(): void {
    this.listen(this.holidays.revision, () => this.update());
    this.listen(this.tabs.index, () => this.update());
  }

  get query(): string {
    return this.search?.trim() ?? '';
  }

  /** The festivals of the chosen tab. A search finds them in all three. */
  get rows(): readonly ListedHoliday[] {
    const chosen = this.tabs.index.value;
    const types: readonly HolidayType[] = holidayTabs
      .filter((_, tab) => this.query !== '' || tab === chosen)
      .map(({ type }) => type);
    const matcher = new KeywordMatcher(this.query);
    return this.holidays.holidays
      .filter(({ type, name, shortName }) => types.includes(type) && matcher.matchesAny([name, shortName]))
      .map(holiday => {
        const isEnabled = this.switched.get(holiday.id);
        return isEnabled === undefined
          ? { holiday, isEnabled: holiday.enable, move: null }
          : { holiday: holiday.copyWith({ enable: !isEnabled }), isEnabled, move: moveOf(isEnabled) };
      })
      .sort((a, b) => compareHolidays(a.holiday, b.holiday));
  }

  setSearch(search: string | null): void {
    this.update(() => {
      this.search = search;
    });
  }

  async setEnabled({ id }: HolidayItem, enable: boolean): Promise<void> {
    if (this.switched.has(id)) return;
    this.update(() => this.switched.set(id, enable));
    const settle = () => this.update(() => this.switched.delete(id));
    if (!(await this.run('更新', () => this.holidays.update(id, { enable })))) settle();
    else {
      const { clock } = this.props.services.get(deviceKey);
      this.after(clock, moveMilliseconds.pause + moveMilliseconds.leave, settle);
    }
  }

  async delete({ id, name }: HolidayItem): Promise<void> {
    const { services } = this.props;
    const message = `确定要删除「${name}」吗？`;
    if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除节日'))) return;
    const isDeleted = await this.run('删除', () => this.holidays.delete(id));
    if (isDeleted) services.get(toastCenterKey).showSuccessToast('节日已删除');
  }

  /** Runs a change. False when it has failed, which the user has been told. */
  private async run(action: string, change: () => Promise<unknown>): Promise<boolean> {
    try {
      await change();
      return true;
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      tellNotStored(this.props.services, error, `${action}失败: ${reason}`);
      return false;
    }
  }
}

/** The direction of a festival that was switched: what is on the calendar stands above the rest. */
function moveOf(isEnabled: boolean): 'up' | 'down' {
  return isEnabled ? 'up' : 'down';
}
