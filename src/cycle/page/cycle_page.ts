import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { monthIndexSince1900 } from '../../month_grid/month_geometry.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { cycleSyncKey } from '../cloud/cycle_sync.ts';
import { periodOn, recordedAnswerOn } from '../rules/cycle_data.ts';
import { type CycleDay, cycleDayOf } from '../rules/cycle_day.ts';
import type { CycleDayRecord } from '../rules/cycle_day_record.ts';
import type { CyclePeriod } from '../rules/cycle_period.ts';
import { buildAnswerPlan } from '../rules/day_answer.ts';
import { cycleDateContext, cycleDayStatus } from '../rules/day_texts.ts';
import { estimateTexts } from '../rules/estimate_texts.ts';
import { type OpenEndQuestion, openEndQuestion } from '../rules/open_end.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';
import { confirmedForAccount } from '../store/for_account.ts';
import { BusyGuard } from './busy_guard.ts';

interface CyclePageProps {
  readonly services: Services;
  /** The day that is chosen at first; null for today. */
  readonly initialDate: DateTime | null;
}

/**
 * After how many milliseconds the page says that an answer is being stored. As a rule it is stored before anybody could
 * read that.
 */
const slowSaving = 200;

export class CyclePageState extends ViewState<CyclePageProps> {
  readonly guard = new BusyGuard(this.props.services);
  readonly cycles = this.props.services.get(cycleManagerKey);
  /** The sync with the cloud. Null without a service. */
  readonly sync = this.props.services.find(cycleSyncKey);
  selectedDay = this.props.initialDate?.date ?? this.today;
  monthIndex = monthIndexSince1900(this.selectedDay);
  /** Whether storing an answer takes so long that the user wants to know. */
  isSavingSlowly = false;
  private givenAnswer: { readonly day: DateTime; readonly answer: boolean } | null = null;
  private isEndPutOff = false;
  private lastToday = this.today;
  /** What the month shows of each day, by `epochDay`: whenever a day is chosen, three months are drawn. */
  private readonly days = new Map<number, CycleDay>();

  override start(): void {
    const { services } = this.props;
    const ticker = services.get(tickerKey);
    const update = () => this.update();
    this.listen(this.cycles.revision, () => this.recordsChanged());
    this.listen(this.guard.isBusy, update);
    if (this.sync) this.listen(this.sync.changes, update);
    void this.sync?.syncCycleData();
    this.listen(services.get(appSettingsKey).settingsChanges, update);
    this.listen(services.get(dayLabelsKey).changes, update);
    this.listen(ticker.days, () => this.followToday(ticker.isLate));
    this.followToday(true);
  }

  /** When the page is seen again, it asks for a forgotten end anew, and works all days out anew. */
  override stop(): void {
    this.isEndPutOff = false;
    this.days.clear();
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get weekStart(): number {
    return this.props.services.get(appSettingsKey).weekStart;
  }

  get title(): string {
    return dateText(this.selectedDay);
  }

  get dateContext(): string {
    return cycleDateContext(this.props.services.get(dayLabelsKey).forDate(this.selectedDay));
  }

  get isFuture(): boolean {
    return this.selectedDay.isAfter(this.today);
  }

  /** Whether the period was on the chosen day. Null without an answer. */
  get answer(): boolean | null {
    const { givenAnswer, selectedDay, cycles } = this;
    if (givenAnswer?.day.isSameDay(selectedDay)) return givenAnswer.answer;
    return recordedAnswerOn(selectedDay, cycles);
  }

  get status(): string {
    return this.isSavingSlowly ? '正在保存…' : cycleDayStatus(this.selectedDay, this.cycles);
  }

  get period(): CyclePeriod | null {
    return periodOn(this.selectedDay, this.cycles);
  }

  /** What was noted of the chosen day, or null. */
  get dayRecord(): CycleDayRecord | null {
    const record = this.cycles.dayRecordOn(this.selectedDay);
    return record?.hasContent ? record : null;
  }

  /** Why nothing is expected; null when something is. */
  get missingEstimate(): string | null {
    const { nextStart, status } = this.cycles.estimate;
    return nextStart ? null : estimateTexts[status];
  }

  get endQuestion(): OpenEndQuestion | null {
    return this.isEndPutOff ? null : openEndQuestion(this.cycles);
  }

  /** What the month shows of a day. It is the same object until something else is to be seen. */
  dayOf(date: DateTime): CycleDay {
    const known = this.days.get(date.epochDay);
    if (known) return known;
    const day = cycleDayOf(date, this.cycles);
    this.days.set(date.epochDay, day);
    return day;
  }

  selectDay(day: DateTime): void {
    this.update(() => {
      this.selectedDay = day;
      this.monthIndex = monthIndexSince1900(day);
    });
  }

  /** Turns to another month. The chosen day stays. */
  showMonth(index: number): void {
    this.update(() => {
      this.monthIndex = index;
    });
  }

  /** Takes the answer whether the period was on the chosen day. */
  answerDay(answer: boolean): Promise<void> {
    return this.guard.runCyclePageAction(async () => {
      const { selectedDay: day, cycles } = this;
      const plan = buildAnswerPlan(day, answer, cycles);
      const { dialogTitle, dialogMessage, confirmLabel } = plan;
      const presenter = this.props.services.get(presenterKey);
      const question = { title: dialogTitle ?? '', message: dialogMessage ?? '', confirmLabel };
      const ask = () => presenter.showConfirmDialog(question);
      if (dialogMessage !== null && !(await confirmedForAccount(cycles, ask))) return;
      if (this.isGone) return;
      this.update(() => {
        this.givenAnswer = { day, answer };
      });
      const takeBack = await this.save(() => cycles.applyDayAnswer(plan));
      // The message names no period: whoever else sees it learns nothing.
      offerToTakeBack(this.props.services, `已记录${monthDayText(day)}`, takeBack, { isLow: true });
    });
  }

  clearDayRecord({ date }: CycleDayRecord): Promise<void> {
    return this.guard.runCyclePageAction(async () => {
      const message = `删除 ${date.formatDateKey()} 的经量、疼痛、感受和备注。经期起止日期会保留。`;
      const presenter = this.props.services.get(presenterKey);
      const ask = () => presenter.showDeleteConfirmDialog(message, '删除当天记录？');
      if (await confirmedForAccount(this.cycles, ask)) await this.cycles.clearDayRecord(date);
    });
  }

  confirmEnd({ period, proposedEnd }: OpenEndQuestion): Promise<void> {
    return this.guard.runCyclePageAction(async () => {
      await this.save(() => this.cycles.savePeriod(period.copyWith({ end: proposedEnd })));
      if (monthIndexSince1900(proposedEnd) === this.monthIndex) return;
      // The message names no period: whoever else sees it learns nothing.
      this.props.services.get(toastCenterKey).showToast(`已记录到${monthDayText(proposedEnd)}`, {
        action: { label: '查看', run: () => this.selectDay(proposedEnd) },
        owner: this,
        isLow: true,
      });
    });
  }

  retrySync(): Promise<void> {
    return this.guard.runCyclePageAction(async () => this.sync?.syncCycleData());
  }

  /**
   * Moves what was recorded before the sign-in to the account. `review` shows these records and asks whether to go on.
   */
  mergeGuestRecords(review: () => Promise<boolean>): Promise<void> {
    return this.guard.runCyclePageAction(async () => {
      const { accountKey } = this.cycles;
      if (!(await review()) || this.isGone || !this.sync) return;
      const { merged, kept } = await this.sync.mergeGuestRecords(accountKey);
      const rest = kept > 0 ? `，${kept} 条重叠记录仍保留在本机` : '记录';
      this.props.services.get(toastCenterKey).showToast(`已合并 ${merged} 条${rest}`);
    });
  }

  putOffEnd(): void {
    this.update(() => {
      this.isEndPutOff = true;
    });
  }

  private recordsChanged(): void {
    this.days.clear();
    this.update();
  }

  private async save<T>(change: () => Promise<T>): Promise<T> {
    const { clock } = this.props.services.get(deviceKey);
    const cancel = clock.after(slowSaving, () =>
      this.update(() => {
        this.isSavingSlowly = true;
      }),
    );
    try {
      return await change();
    } finally {
      cancel();
      this.update(() => {
        this.givenAnswer = null;
        this.isSavingSlowly = false;
      });
    }
  }

  /**
   * Goes on to the new day. Who comes back in the morning enters nothing on an earlier day; while somebody looks at the
   * page, the chosen day stays.
   */
  private followToday(hasComeBack: boolean): void {
    const { lastToday, today } = this;
    if (today.isSameDay(lastToday)) return;
    this.lastToday = today;
    this.isEndPutOff = false;
    if (hasComeBack) this.selectDay(today);
    this.recordsChanged();
  }
}
