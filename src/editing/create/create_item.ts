import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { isUsuallyAllDay } from '../../form_parts/date_section/date_section.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { newRecordKind, TrackerRecordFormState } from '../../trackers/editor/tracker_record_form.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { EventFormState } from '../event/event_form.ts';
import { ItemForm } from '../form/item_form.ts';
import { TodoFormState } from '../todo/todo_form.ts';

type DatedForm = ItemForm<CalendarItem>;
type Form = DatedForm | SpecialDayFormState | TrackerRecordFormState;

const itemKinds = ['event', 'todo'] as const;
const specialDayKinds = ['birthday', 'anniversary', 'countdown'] as const;

type TabKind = (typeof itemKinds)[number] | (typeof specialDayKinds)[number] | 'record';

interface CreateItemInput extends NewItemInput {
  /** Of the event that stands for a range drawn on the calendar. */
  readonly id?: string | undefined;
}

/**
 * A new item, and of which kind it is. What is typed goes along between event and todo when the user changes their mind;
 * each other tab keeps its own.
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

  /** What has been sent is used up on both tabs. */
  sent(): void {
    this.hasSaved = true;
    const other = this.shown === this.eventForm ? this.todoForm : this.eventForm;
    if (other && textsOf(other) === this.seenTexts) other.clear();
    this.seenTexts = textsOf(this.shown);
  }

  private changeTab(): void {
    const { shown, form } = this;
    if (form === shown) return;
    // What was typed into this one alone stays in it.
    const isFree = isDated(form) && (!form.hasUnsavedText || textsOf(form) === this.seenTexts);
    if (isDated(shown) && isFree) this.carryOver(shown, form);
    this.shown = form;
    this.seenTexts = textsOf(form);
  }

  private carryOver(from: DatedForm, to: DatedForm): void {
    const { section, areDatesShown, location, description, isRestored, isAsLeft } = from;
    const isChosen = areDatesShown || this.input.id || from.hasOwnDates;
    if (section.hasDate && (isChosen || section.isTodo)) {
      to.section.takeOver(section);
      to.areDatesShown = areDatesShown;
    }
    to.title.takeOver(from.title);
    to.setTexts({ location, description });
    to.isRestored = isRestored;
    to.isAsLeft = isAsLeft;
    // An event has no sub-tasks: they are found again where they were typed.
    if (!(from instanceof TodoFormState) || from.subTasks.isEmpty) from.dropDraft();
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

function textsOf(form: Form): string | null {
  return isDated(form) ? JSON.stringify([form.title.text, form.location, form.description]) : null;
}
