import { deviceKey } from '../../app_state/device_services.ts';
import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { shortened } from '../../base/text/shortened.ts';
import { readDate, textForm } from '../../base/text/stored_values.ts';
import { type FormDates, inZone, noDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { saysHowLongUntil } from '../../calendar_core/typed_dates/time_rules.ts';
import { firstWeekOf, guessedTerm } from '../../courses/data/typed_term.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import {
  defaultReminders,
  remindedAtStart,
  withUsualReminders,
} from '../../events/operations/default_reminders.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { sayTypedDates } from '../../form_parts/typed_dates/say_typed_dates.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { tellNextDay } from '../../special_days/form/tell_next_day.ts';
import { recogniseSpecialDate, specialDayMeant } from '../../special_days/form/typed_special_date.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { saveNewTodo } from '../actions/save_todo.ts';
import { defaultTodoFormTagIds, rememberedChoice, type TodoChoice } from '../actions/todo_defaults.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { todoDateLabel } from '../row/todo_date_label.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId } from '../store/todo_list.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { forgetSentTodo, keepSentTodo } from './sent_todos.ts';

const draftOfBar = 'quickTodo';

/**
 * The bar in which one todo is typed after the other. It belongs to the page, which may have no room for it for a while:
 * what was typed stays, also when the window is loaded again or another one takes over.
 */
export class QuickInput {
  readonly revision = new RevisionCounter();
  priority: TodoPriority = 'none';
  private chosenTagIds: readonly string[] = [];
  /** The tags of filter and settings with which the chosen ones began. */
  private presetTags: string | null = null;
  /** What the user has chosen by hand, for the next new todos. */
  private remembered: ReturnType<typeof rememberedChoice> = {};
  private dates: FormDates = noDates;
  private isMakingDay = false;
  readonly title: SmartDateTextController;

  constructor(private readonly services: Services) {
    this.title = new SmartDateTextController({
      clock: services.get(deviceKey).clock,
      settings: services.get(appSettingsKey),
      isBar: true,
      hasMoments: true,
      firstWeek: text => firstWeekOf(services, text),
      dates: () => this.dates,
      onRecognised: dates => {
        sayTypedDates(services, this.dates, dates);
        this.dates = dates;
        this.revision.increment();
      },
    });
    this.readDraft();
    const drafts = services.get(formDraftsKey);
    this.title.revision.listen(() => {
      const { text: title, typedAt } = this.title;
      drafts.keep(draftOfBar, this.hasText ? { title, typedAt: typedAt.toIso() } : null);
    });
  }

  /** Replaces what the bar holds by the stored draft: all that was typed and not sent by whoever is here now. */
  readDraft(): void {
    const draft = this.services.get(formDraftsKey).read(draftOfBar);
    this.clear();
    const text = textForm(draft?.title);
    if (text) this.title.resume(text, readDate(draft?.typedAt) ?? this.clock.now);
  }

  get hasText(): boolean {
    return this.title.text.trim() !== '';
  }

  /** The placeholder, which says where the next todo goes. */
  get hint(): string {
    const { quickFilterId, listId, tagIds } = this.filter;
    const lists = this.services.get(todoAccountStoreKey);
    const tags = this.services.get(todoTagManagerKey);
    const names = tagIds.map(id => shortened(tags.findTag(id)?.name ?? '未知标签', 20));
    const place =
      quickFilterId === 'today'
        ? '“今天”'
        : listId !== null
          ? `清单“${shortened(lists.findTodoList(listId)?.name ?? '清单', 20)}”`
          : names.length > 0
            ? `标签“${names.length > 2 ? `所选${names.length}个标签` : names.join('、')}”`
            : '“收集箱”';
    return `＋ 添加任务到${place}，回车即可创建`;
  }

  /** The date of the next todo, as far as it is known before Enter. */
  get dateLabel(): string {
    const { start, allDay } = inZone(this.nextDates(), null);
    const label = todoDateLabel(start, { today: this.clock.today, allDay });
    if (label === '') return '';
    const term = guessedTerm(this.services, this.title.text);
    const isSilent = defaultReminders(this.settings, allDay).length === 0;
    return [label, term && `按${shortened(term, 8)}`, isSilent && '不提醒'].filter(Boolean).join(' · ');
  }

  get repeats(): boolean {
    return this.dates.recurrence !== null;
  }

  /** The chosen tags without those that were deleted meanwhile. */
  get tagIds(): readonly string[] {
    const tags = this.services.get(todoTagManagerKey);
    return this.chosenTagIds.filter(id => tags.findTag(id));
  }

  choose(choice: TodoChoice): void {
    this.chosenTagIds = choice.tagIds ?? this.chosenTagIds;
    this.priority = choice.priority ?? this.priority;
    this.remembered = { ...this.remembered, ...rememberedChoice(choice) };
    this.revision.increment();
  }

  /** Called when filter or settings have changed. With other tags there, the next todo gets those: the hint says so. */
  filterChanged(): void {
    const { tagIds } = this.filter;
    const presetTags = [this.settings.formTagsMode, ...tagIds].join();
    if (presetTags !== this.presetTags) {
      this.presetTags = presetTags;
      this.chosenTagIds = [...new Set([...defaultTodoFormTagIds(this.settings), ...tagIds])];
    }
    this.revision.increment();
  }

  /** Creates the todo, and is ready for the next one at once: a second Enter finds nothing to send. */
  async submit(): Promise<void> {
    const title = this.title.parsedInputTitle() || this.title.text.trim();
    if (title === '') return;
    const { tagIds, priority, listId } = this;
    const { text } = this.title;
    const { start, end, allDay, recurrence, specialData, startTimezone = null } = this.nextDates();
    const zones = { startTimezone, endTimezone: startTimezone };
    const dates = allDay ? { start: start?.date ?? null, end: end?.date ?? null } : { start, end, ...zones };
    const fields = { title, listId, tagIds, priority, allDay, recurrence, specialData };
    const usual = withUsualReminders(this.services, new TodoItem({ ...fields, ...dates }));
    const todo = !allDay && saysHowLongUntil(text) ? remindedAtStart(usual) : usual;
    this.settings.change(this.remembered);
    this.remembered = {};
    this.clear();
    await this.send(todo, text);
  }

  /** The kind of special day that a title with its date means, if any. As a todo, 老婆生日1988年5月20日 would be overdue. */
  get specialDayMeant(): SpecialDayKind | null {
    const { text } = this.title;
    const kind = specialDayMeant(text, this.clock.now);
    return kind && recogniseSpecialDate(kind, text, this.clock.now).spans.length > 0 ? kind : null;
  }

  async makeSpecialDay(kind: SpecialDayKind): Promise<void> {
    const { text } = this.title;
    if (this.isMakingDay || text === '') return;
    this.isMakingDay = true;
    const form = new SpecialDayFormState(this.services, { kind });
    form.setName(text);
    const isSaved = await form.save();
    this.isMakingDay = false;
    if (!isSaved) return;
    tellNextDay(this.services, form);
    if (this.title.text === text) this.clear();
  }

  /** Opens the form with all that the bar holds. What was saved there is not left here. */
  async openForm(): Promise<void> {
    const { tagIds, priority, listId } = this;
    const { text } = this.title;
    const start = this.filter.quickFilterId === 'today' ? this.clock.today : undefined;
    const editor = this.services.get(itemEditorKey);
    const isSaved = await editor.showEventEditor({ tab: 'todo', text, start, listId, tagIds, priority });
    if (isSaved && this.title.text === text) this.clear();
  }

  private get clock() {
    return this.services.get(deviceKey).clock;
  }

  private get settings() {
    return this.services.get(appSettingsKey);
  }

  private get filter() {
    return this.services.get(currentTodoFilterKey).value;
  }

  private get listId(): string {
    const { listId } = this.filter;
    return listId !== null && this.services.get(todoAccountStoreKey).findTodoList(listId)
      ? listId
      : inboxListId;
  }

  /** The dates of the next todo. In the filter 今天, one without a date is due on the day on which it is sent. */
  private nextDates(): FormDates {
    if (this.dates.start || this.filter.quickFilterId !== 'today') return this.dates;
    return { ...noDates, start: this.clock.today, allDay: true };
  }

  clear(): void {
    this.dates = noDates;
    this.title.startAfresh();
    this.revision.increment();
  }

  private async send(todo: TodoItem, text: string): Promise<void> {
    keepSentTodo(this.services, todo);
    const outcome = await storedOrTold(this.services, () => saveNewTodo(this.services, todo));
    if (outcome !== null || !this.hasText) forgetSentTodo(this.services, todo.id);
    if (outcome === 'saved') return;
    if (!this.hasText) {
      this.title.onTextChanged(text);
      return;
    }
    // The next todo is being typed already.
    this.services.get(toastCenterKey).showToast(`「${todo.title}」没有保存`, {
      type: 'error',
      action: { label: '重试', run: () => void this.send(todo, text) },
    });
  }
}
