import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { isUsuallyAllDay } from '../../form_parts/date_section/date_section.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { type FormsLeft, type FormsOfPlace, LeftText } from '../../form_parts/drafts/left_text.ts';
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

type TabKind = (typeof itemKinds)[number] | (typeof specialDayKinds)[number] | typeof newRecordKind;

interface CreateItemInput extends NewItemInput {
  /** Of the event that stands for a range drawn on the calendar. */
  readonly id?: string | undefined;
}

/**
 * A new item, and of which kind it is. What is typed goes along when the user changes their mind: all of it between event
 * and todo, else the title. A record keeps its own.
 */
export class CreateItemState implements FormsOfPlace {
  readonly kinds: readonly TabKind[];
  readonly tabs: TabController;
  /** True also while the panel stays open for the next todo. */
  hasSaved = false;
  private readonly left: LeftText;
  private readonly forms = new Map<TabKind, Form>();
  private shown: Form;
  /** The titles and texts that stand in a form, but belong to another one: they may be replaced there. */
  private readonly copies = new Map<Form, string>();

  constructor(
    private readonly services: Services,
    private readonly input: CreateItemInput = {},
  ) {
    // What was drawn on the calendar, or belongs into a list of todos, is none.
    const canBeSpecial = !input.id && input.tab !== 'todo';
    this.kinds = canBeSpecial ? [...itemKinds, ...specialDayKinds, newRecordKind] : itemKinds;
    this.tabs = new TabController(this.kinds.indexOf(input.tab ?? 'event'));
    this.left = new LeftText(services.get(formDraftsKey), this, { kind: 'event' });
    this.shown = this.form;
    this.tabs.index.listen(() => this.changeTab());
  }

  get event(): EventFormState {
    return this.formOf('event', () => {
      return new EventFormState(this.services, { ...this.input, start: this.eventStart });
    });
  }

  get todo(): TodoFormState {
    return this.formOf('todo', () => new TodoFormState(this.services, { ...this.input, id: undefined }));
  }

  specialDay(kind: SpecialDayKind): SpecialDayFormState {
    const day = this.input.start?.date;
    return this.formOf(kind, () => new SpecialDayFormState(this.services, { kind, day }));
  }

  get record(): TrackerRecordFormState {
    return this.formOf(newRecordKind, () => {
      return new TrackerRecordFormState(this.services, { time: this.recordTime });
    });
  }

  /** That of the chosen tab. */
  get form(): Form {
    return this.formOfTab(this.kinds[this.tabs.index.value] ?? 'event');
  }

  get hasUnsavedText(): boolean {
    return [...this.forms.values()].some(form => form.hasUnsavedText);
  }

  get unsaved(): FormsLeft | null {
    return leftIn([this.shown, ...this.others.filter(form => this.hasOwnText(form))]);
  }

  canTake({ shown }: FormsLeft): boolean {
    return this.kinds.some(kind => kind === shown);
  }

  take(left: FormsLeft): void {
    for (const form of this.forms.values()) form.clear();
    this.copies.clear();
    for (const kind of this.kinds) if (kind in left.forms) this.formOfTab(kind).take(left);
    const tab = this.kinds.find(kind => kind === left.shown) ?? 'event';
    this.shown = this.formOfTab(tab);
    this.tabs.moveTo(this.kinds.indexOf(tab));
  }

  /** All tabs are empty then. Words of theirs that are in nothing that was saved are offered. */
  sent(): void {
    this.hasSaved = true;
    const { shown, others } = this;
    const unsavedWordsOf = (form: Form) => wordsMissingIn(shown.savedWords, form);
    const left = others.filter(form => this.hasOwnText(form) && unsavedWordsOf(form).length > 0);
    const [text = ''] = left.flatMap(unsavedWordsOf);
    const offered = leftIn(left);
    for (const form of others) form.clear();
    this.copies.clear();
    if (offered) this.left.offer({ ...offered, text });
    if (shown instanceof SpecialDayFormState) this.tellNextDay(shown);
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
    this.shown = form;
    if (!isNamed(shown) || !isNamed(form) || this.hasOwnText(form)) return;
    if (isDated(shown) && isDated(form)) this.carryItem(shown, form);
    else if (isDated(form)) {
      form.setTexts({ location: '', description: '' });
      form.title.onTextChanged(titleOf(shown));
    } else form.setName(titleOf(shown));
    // It belongs to the form that has all of it.
    const isWhole = isDated(shown) ? wordsMissingIn(form.words, shown).length === 0 : shown.hasOnlyTitle;
    const [owner, other] = isWhole ? [form, shown] : [shown, form];
    this.copies.delete(owner);
    this.copies.set(other, textsOf(other));
  }

  /** Else another title may take its place. */
  private hasOwnText(form: Form): boolean {
    return !isNamed(form) || !['', this.copies.get(form)].includes(textsOf(form));
  }

  private get others(): readonly Form[] {
    return [...this.forms.values()].filter(form => form !== this.shown);
  }

  private formOfTab(kind: TabKind): Form {
    if (kind === 'event') return this.event;
    if (kind === newRecordKind) return this.record;
    return kind === 'todo' ? this.todo : this.specialDay(kind);
  }

  private formOf<Kind extends Form>(kind: TabKind, create: () => Kind): Kind {
    const form = (this.forms.get(kind) as Kind | undefined) ?? create();
    this.forms.set(kind, form);
    form.left = this.left;
    return form;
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
}

function isDated(form: Form): form is DatedForm {
  return form instanceof ItemForm;
}

function isNamed(form: Form): form is NamedForm {
  return isDated(form) || form instanceof SpecialDayFormState;
}

function wordsMissingIn(known: readonly string[], { words }: Form): readonly string[] {
  return words.filter(text => text.trim() !== '' && !known.includes(text));
}

/** All of them, the first one in sight. */
function leftIn(forms: readonly Form[]): FormsLeft | null {
  const [first, ...others] = forms.flatMap(({ unsaved }) => unsaved ?? []);
  return first
    ? { ...first, forms: Object.assign({}, first.forms, ...others.map(left => left.forms)) }
    : null;
}

function titleOf(form: NamedForm): string {
  return isDated(form) ? form.title.text : form.fields.name;
}

/** Those that event and todo have in common. */
function textsOf(form: NamedForm): string {
  const { location, description } = isDated(form) ? form : { location: '', description: '' };
  return [titleOf(form), location, description].join('\n').trim();
}
