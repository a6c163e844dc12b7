import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { isUsuallyAllDay } from '../../form_parts/date_section/date_section.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { findSpecialDay } from '../../special_days/events/find_special_days.ts';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { newRecordKind, TrackerRecordFormState } from '../../trackers/editor/tracker_record_form.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { EventFormState } from '../event/event_form.ts';
import { ItemForm } from '../form/item_form.ts';
import { TodoFormState } from '../todo/todo_form.ts';

type DatedForm = EventFormState | TodoFormState;
type NamedForm = DatedForm | SpecialDayFormState;
type Form = NamedForm | TrackerRecordFormState;

const itemKinds = ['event', 'todo'] as const;
const specialDayKinds = ['birthday', 'anniversary', 'countdown'] as const;

type TabKind = (typeof itemKinds)[number] | (typeof specialDayKinds)[number] | 'record';

interface CreateItemInput extends NewItemInput {
  /** Of the event that stands for a range drawn on the calendar. */
  readonly id?: string | undefined;
}

/**
 * A new item, and of which kind it is. What is typed goes along when the user changes their mind: all of it between event
 * and todo, else the title. A record keeps its own.
 */
export class CreateItemState {
  readonly kinds: readonly TabKind[];
  readonly tabs: TabController;
  /** True also while the panel stays open for the next todo. */
  hasSaved = false;
  private eventForm: EventFormState | null = null;
  private todoForm: TodoFormState | null = null;
  private readonly specialDayForms = new Map<SpecialDayKind, SpecialDayFormState>();
  private recordForm: TrackerRecordFormState | null = null;
  private shown: Form;
  /** Those that say nothing that has not gone along to it. */
  private readonly former = new Set<Form>();
  /** What it said when it came into sight. */
  private seenTexts: string | null;

  constructor(
    private readonly services: Services,
    private readonly input: CreateItemInput = {},
  ) {
    // What was drawn on the calendar, or belongs into a list of todos, is none.
    const canBeSpecial = !input.id && input.tab !== 'todo';
    this.kinds = canBeSpecial ? [...itemKinds, ...specialDayKinds, 'record'] : itemKinds;
    this.tabs = new TabController(this.kinds.indexOf(input.tab ?? this.tabWithDraft));
    this.shown = this.form;
    this.seenTexts = textsOf(this.shown);
    this.tabs.index.listen(() => this.changeTab());
  }

  get event(): EventFormState {
    this.eventForm ??= new EventFormState(this.services, { ...this.input, start: this.eventStart });
    return this.eventForm;
  }

  get todo(): TodoFormState {
    this.todoForm ??= new TodoFormState(this.services, { ...this.input, id: undefined });
    return this.todoForm;
  }

  specialDay(kind: SpecialDayKind): SpecialDayFormState {
    const form =
      this.specialDayForms.get(kind) ??
      new SpecialDayFormState(this.services, { kind, day: this.input.start?.date });
    this.specialDayForms.set(kind, form);
    return form;
  }

  get record(): TrackerRecordFormState {
    this.recordForm ??= new TrackerRecordFormState(this.services, { time: this.recordTime });
    return this.recordForm;
  }

  /** That of the chosen tab. */
  get form(): Form {
    const kind = this.kinds[this.tabs.index.value] ?? 'event';
    if (kind === 'event') return this.event;
    if (kind === 'record') return this.record;
    return kind === 'todo' ? this.todo : this.specialDay(kind);
  }

  get hasUnsavedText(): boolean {
    const forms = [this.eventForm, this.todoForm, ...this.specialDayForms.values(), this.recordForm];
    return forms.some(form => form?.hasUnsavedText);
  }

  /** What has been sent is used up on all tabs. */
  sent(): void {
    this.hasSaved = true;
    const others = [this.eventForm, this.todoForm, ...this.specialDayForms.values()];
    for (const other of others) if (other && other !== this.shown && this.isUsedUp(other)) other.clear();
    this.seenTexts = textsOf(this.shown);
    if (this.shown instanceof SpecialDayFormState) this.tellNextDay(this.shown);
  }

  /** The others tell that themselves. A special day mostly stands in the list from which it was made. */
  private tellNextDay({ event }: SpecialDayFormState): void {
    const { services } = this;
    const start = event && findSpecialDay(services, event.id)?.nextDate;
    if (start) tellWhereHidden(services, { categoryId: event.categoryId, start, allDay: true });
  }

  private changeTab(): void {
    const { shown, form } = this;
    if (form === shown) return;
    // What was typed into this one alone stays in it.
    const isFree = !form.hasUnsavedText || this.former.has(form) || this.saysWhatWasSeen(form);
    if (isFree && isNamed(shown) && isNamed(form)) this.carryOver(shown, form);
    else this.former.clear();
    this.former.delete(form);
    this.shown = form;
    this.seenTexts = textsOf(form);
  }

  private saysWhatWasSeen(form: Form): boolean {
    return isNamed(form) && textsOf(form) === this.seenTexts;
  }

  private isUsedUp(form: NamedForm): boolean {
    return this.former.has(form) || (this.saysWhatWasSeen(form) && !hasMore(form));
  }

  private carryOver(from: NamedForm, to: NamedForm): void {
    const { isRestored, isAsLeft } = from;
    const isWhole = isDated(from) && isDated(to);
    if (isWhole) this.carryItem(from, to);
    else if (isDated(to)) to.title.onTextChanged(titleOf(from));
    else to.setName(titleOf(from));
    to.isRestored = isRestored;
    to.isAsLeft = isAsLeft;
    // What the other has no place for is found again where it was typed.
    if (isWhole ? hasMore(from) : !from.hasOnlyTitle) return;
    from.dropDraft();
    this.former.add(from);
  }

  private carryItem(from: DatedForm, to: DatedForm): void {
    const { section, areDatesShown, location, description } = from;
    const isChosen = areDatesShown || this.input.id || from.hasOwnDates;
    if (section.hasDate && (isChosen || section.isTodo)) {
      to.section.takeOver(section);
      to.areDatesShown = areDatesShown;
    }
    to.title.takeOver(from.title);
    to.setTexts({ location, description });
  }

  /** At the end of today the next full hour is tomorrow's first. All but an event with a time stays on its day. */
  private get eventStart(): DateTime | undefined {
    const { start } = this.input;
    const { now } = this.services.get(deviceKey).clock;
    const isOver = now.hour === 23 && start?.isMidnight && start.isSameDay(now);
    return isOver && !isUsuallyAllDay(this.services.get(appSettingsKey)) ? start.addDays(1) : start;
  }

  /** What has happened today is of this moment, unless an earlier hour was chosen. */
  private get recordTime(): DateTime | undefined {
    const { start } = this.input;
    const { now } = this.services.get(deviceKey).clock;
    return start?.isSameDay(now) && (start.isMidnight || start.isAfter(now)) ? undefined : start;
  }

  /** Where the user has left something, they find it again, unless they want something else now. */
  private get tabWithDraft(): TabKind {
    if (this.input.id || this.input.text) return 'event';
    const drafts = this.services.get(formDraftsKey);
    const draftKind = (kind: TabKind) => (kind === 'record' ? newRecordKind : kind);
    return this.kinds.find(kind => drafts.leftKey(draftKind(kind)) !== null) ?? 'event';
  }
}

function isDated(form: Form): form is DatedForm {
  return form instanceof ItemForm;
}

function isNamed(form: Form): form is NamedForm {
  return isDated(form) || form instanceof SpecialDayFormState;
}

/** Than an event has a place for. */
function hasMore(form: NamedForm): boolean {
  if (form instanceof SpecialDayFormState) return !form.hasOnlyTitle;
  return form instanceof TodoFormState && !form.subTasks.isEmpty;
}

function titleOf(form: NamedForm): string {
  return isDated(form) ? form.title.text : form.fields.name;
}

/** Null for a record, whose name is that of a thing and no title. */
function textsOf(form: Form): string | null {
  if (!isNamed(form)) return null;
  const { location, description } = isDated(form) ? form : { location: '', description: '' };
  return JSON.stringify([titleOf(form), location, description]);
}
