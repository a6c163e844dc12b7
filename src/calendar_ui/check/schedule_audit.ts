import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { itemPanelsKey } from '../panel/item_panels.ts';
import { analyzeSchedule, lessonsBetween } from './analyze_schedule.ts';
import {
  type AuditRangePreset,
  computeAuditRange,
  isAuditRangeAllowed,
  mostAuditDays,
} from './audit_range.ts';
import { deleteDuplicateEntries } from './delete_duplicates.ts';
import type {
  AuditInstance,
  AuditResult,
  ConflictGroup,
  DuplicateGroup,
  DuplicateSeries,
} from './schedule_analysis.ts';

/** What the user is asked to confirm. */
export interface DuplicateDeletion {
  readonly total: number;
  readonly instancesFromSeries: number;
  readonly seriesCount: number;
  readonly range: DateRange;
}

export type DuplicateDeleteChoice = 'delete' | 'manageSeries';

interface ScheduleAuditInput {
  readonly services: Services;
}

const nothing: ReadonlySet<string> = new Set();

/** Checks the events of a range, again after each change, and deletes the copies that the user has ticked. */
export class ScheduleAuditState extends ViewState<ScheduleAuditInput> {
  preset: AuditRangePreset = 'thisMonth';
  range = computeAuditRange(this.preset, this.today);
  /** The tabs 疑似重复 and 时间冲突. */
  readonly tabs = new TabController();
  /** What was found; null until all of the range is checked. */
  result: AuditResult | null = null;
  isAnalyzing = true;
  isDeleting = false;
  errorText: string | null = null;
  private hasChecked = false;
  private selection = nothing;
  /** Keys of the clashes that the user has ignored. They stay hidden when the check runs again. */
  private ignoredConflicts = nothing;
  /** The events and accounts of the last check. */
  private checked: readonly unknown[] = [];
  private checkedLessons = '';
  /** Number of the last check that was begun. The results of earlier ones do not count. */
  private runGeneration = 0;

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(tickerKey).days, () => this.followToday());
    this.listen(services.get(eventManagerKey).revision, () => this.followData());
    this.listen(services.get(calendarAccountManagerKey).revision, () => this.followData());
    const changes = services.find(dayChangesKey);
    if (changes)
      this.listen(changes.ofDays(DateTime.wall(1900), DateTime.wall(2101)), () => this.followLessons());
    void this.runScheduleAudit();
  }

  override stop(): void {
    this.runGeneration++;
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get duplicateGroups(): readonly DuplicateGroup[] {
    return this.result?.duplicateGroups ?? [];
  }

  get visibleConflicts(): readonly ConflictGroup[] {
    return this.result?.conflictGroups.filter(({ key }) => !this.ignoredConflicts.has(key)) ?? [];
  }

  get selectedInstances(): readonly AuditInstance[] {
    return this.duplicateGroups.flatMap(group =>
      group.series.filter(series => this.isSelected(group, series)).flatMap(({ instances }) => instances),
    );
  }

  isSelected(group: DuplicateGroup, series: DuplicateSeries): boolean {
    return this.selection.has(selectionKey(group, series));
  }

  selectPreset(preset: AuditRangePreset): void {
    this.selectRange(preset, computeAuditRange(preset, this.today));
  }

  selectCustomRange(range: DateRange): void {
    if (isAuditRangeAllowed(range)) this.selectRange('custom', range);
    else this.tell(`单次最多检查 ${mostAuditDays} 天`);
  }

  recheck(): void {
    this.selectRange(this.preset, this.range);
  }

  /** Ticks the copies of one event, or takes the tick away. One copy of each appointment always stays. */
  toggleDuplicateSelection(group: DuplicateGroup, series: DuplicateSeries): void {
    if (this.isAnalyzing || this.isDeleting) return;
    const [{ blockReason }] = series.instances;
    const selection = new Set(this.selection);
    const key = selectionKey(group, series);
    if (!selection.delete(key)) selection.add(key);
    if (blockReason) this.tell(blockReason);
    else if (group.series.every(each => selection.has(selectionKey(group, each)))) {
      this.tell('每组重复日程至少需要保留一条');
    } else {
      this.update(() => {
        this.selection = selection;
      });
    }
  }

  openAuditInstance({ entry }: AuditInstance, anchor?: Anchor): void {
    if (!this.isAnalyzing) this.props.services.get(itemPanelsKey).showInfo(entry, anchor);
  }

  ignoreConflictGroup({ key }: ConflictGroup): void {
    this.setIgnored([...this.ignoredConflicts, key]);
    const restore = () => this.setIgnored([...this.ignoredConflicts].filter(other => other !== key));
    this.props.services
      .get(toastCenterKey)
      .showToast('已在本次检查中忽略', { action: { label: '撤销', run: restore }, owner: this });
  }

  restoreConflicts(): void {
    this.setIgnored([]);
  }

  async deleteSelectedDuplicates(
    confirm: (deletion: DuplicateDeletion) => Promise<DuplicateDeleteChoice | null>,
  ): Promise<void> {
    const { selectedInstances, runGeneration, range } = this;
    const [first] = selectedInstances;
    if (!first || this.isDeleting || this.isAnalyzing) return;
    const recurring = selectedInstances.filter(({ event }) => event.recurrence);
    const choice = await confirm({
      total: selectedInstances.length,
      instancesFromSeries: recurring.length,
      seriesCount: new Set(recurring.map(({ event }) => event.id)).size,
      range,
    });
    if (!choice || this.isGone) return;
    if (runGeneration !== this.runGeneration) this.tell('日程数据已变化，请重新确认');
    else if (choice === 'manageSeries') this.openAuditInstance(first);
    else await this.deleteInstances(selectedInstances);
  }

  private async deleteInstances(chosen: readonly AuditInstance[]): Promise<void> {
    const { props, range, duplicateGroups } = this;
    this.update(() => {
      this.isDeleting = true;
    });
    const count = await storedOrTold(
      props.services,
      () => deleteDuplicateEntries(props.services, { range, groups: duplicateGroups, chosen }),
      '删除失败，请重试',
    );
    this.update(() => {
      this.isDeleting = false;
    });
    if (count === null) return;
    this.tellOutcome(count, chosen.length - count);
    void this.runScheduleAudit();
  }

  private tellOutcome(deleted: number, unprocessed: number): void {
    const toasts = this.props.services.get(toastCenterKey);
    if (deleted === 0) toasts.showErrorToast('没有日程被删除，请刷新后重试');
    else if (unprocessed > 0) this.tell(`已删除 ${deleted} 个，另有 ${unprocessed} 个未处理`);
    else toasts.showSuccessToast(`已删除 ${deleted} 个重复日程`);
  }

  private tell(text: string): void {
    this.props.services.get(toastCenterKey).showOverlayToast(text);
  }

  private selectRange(preset: AuditRangePreset, range: DateRange): void {
    this.preset = preset;
    this.range = range;
    this.ignoredConflicts = nothing;
    void this.runScheduleAudit(true);
  }

  private setIgnored(keys: Iterable<string>): void {
    this.update(() => {
      this.ignoredConflicts = new Set(keys);
    });
  }

  /** Follows midnight: 本周 may have become another week, and the cards say which items are 今天. */
  private followToday(): void {
    const { start, end } = this.preset === 'custom' ? this.range : computeAuditRange(this.preset, this.today);
    const isSame = start.isSameDay(this.range.start) && end.isSameDay(this.range.end);
    if (isSame) this.update();
    else this.selectPreset(this.preset);
  }

  /**
   * Checks again when events or calendars have changed. Stores also report changes that have changed nothing, as right
   * after a start.
   */
  private followData(): void {
    const { checked, data } = this;
    const isSame = checked.length === data.length && data.every((one, at) => one === checked[at]);
    if (!isSame) void this.runScheduleAudit();
  }

  private followLessons(): void {
    if (!this.isAnalyzing && this.lessons !== this.checkedLessons) void this.runScheduleAudit();
  }

  private get lessons(): string {
    const lessons = lessonsBetween(this.props.services, this.range);
    return lessons.map(({ id, start, end }) => `${id} ${start} ${end}`).join();
  }

  private get data(): readonly unknown[] {
    const { services } = this.props;
    const { accounts } = services.get(calendarAccountManagerKey);
    return [...services.get(eventManagerKey).events, JSON.stringify(accounts)];
  }

  /** Runs the check. Until the new result is there, the last one stays in sight unless it is cleared. */
  private async runScheduleAudit(clear = false): Promise<void> {
    const generation = ++this.runGeneration;
    const { services } = this.props;
    const events = services.get(eventManagerKey);
    this.update(() => {
      this.isAnalyzing = true;
      this.errorText = null;
      if (clear) {
        this.result = null;
        this.selection = nothing;
      }
    });
    try {
      // Shortly after the start most events are still to be read.
      await events.whenLoaded();
      this.checked = this.data;
      this.checkedLessons = this.lessons;
      const result = await analyzeSchedule(services, events.events, this.range);
      if (generation !== this.runGeneration) return;
      // The first check opens the tab that has something to show. Later ones leave the user's.
      const showsConflicts = !this.hasChecked && result.duplicateGroups.length === 0;
      if (showsConflicts && result.conflictGroups.length > 0) this.tabs.moveTo(1);
      this.hasChecked = true;
      this.update(() => {
        this.result = result;
        this.selection = new Set(result.duplicateGroups.flatMap(usualSelection));
        this.isAnalyzing = false;
      });
    } catch (error) {
      console.error('Schedule audit failed:', error);
      this.checked = [];
      if (generation !== this.runGeneration) return;
      this.update(() => {
        this.errorText = '检查失败，请稍后重试';
        this.selection = nothing;
        this.isAnalyzing = false;
      });
    }
  }
}

function selectionKey(group: DuplicateGroup, series: DuplicateSeries): string {
  return `${group.key}::${series.key}`;
}

/** The copies that are ticked at first: all that can be deleted, except the one most worth keeping. */
function usualSelection(group: DuplicateGroup): readonly string[] {
  return group.series
    .filter(({ key, instances }) => key !== group.keepSeriesKey && instances[0].blockReason === null)
    .map(series => selectionKey(group, series));
}
