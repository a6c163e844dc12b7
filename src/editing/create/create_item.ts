import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { guessedTerm } from '../../courses/data/typed_term.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { isUsuallyAllDay } from '../../form_parts/date_section/date_section.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { LeftText, type Unsaved } from '../../form_parts/drafts/left_text.ts';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { tellNextDay } from '../../special_days/form/tell_next_day.ts';
import { specialDayMeant } from '../../special_days/form/typed_special_date.ts';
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
  /** The id of the event that stands for a range drawn on the calendar. */
  readonly id?: string | undefined;
}

/**
 * A new item, and of which kind it is. It has one title, which goes along when the user changes their mind; between event
 * and todo all goes along. A record keeps its own.
 */
export class CreateItemState {
  readonly kinds: readonly TabKind[];
  readonly tabs: TabController;
  /** Whether something was saved. The panel may stay open for the next todo. */
  hasSaved = false;
  readonly event: EventFormState;
  readonly todo: TodoFormState;
  readonly record: TrackerRecordFormState;
  private readonly forms: ReadonlyMap<string, Form>;
  private readonly left: LeftText;
  /** The forms that were in sight, the last one last. */
  private seen: readonly Form[];
  /** Forms of which all that was typed has gone along to another one. */
  private readonly passed = new Set<Form>();

  constructor(
    private readonly services: Services,
    private readonly input: CreateItemInput = {},
  ) {
    // What was drawn on the calendar, or belongs into a list of todos, is neither a special day nor a record.
    const canBeSpecial = !input.id && input.tab !== 'todo';
    this.kinds = canBeSpecial ? [...itemKinds, ...specialDayKinds, newRecordKind] : itemKinds;
    const { tab = 'event', text } = input;
    this.tabs = new TabController(this.kinds.indexOf(tab));
    const textFor = (kind: TabKind) => (kind === tab ? text : undefined);
    this.event = new EventFormState(services, {
      ...input,
      start: this.eventStart,
      text: textFor('event'),
    });
    this.todo = new TodoFormState(services, {
      ...input,
      id: undefined,
      allDay: this.hasNoHourLeft || undefined,
      text: textFor('todo'),
    });
    this.record = new TrackerRecordFormState(services, { time: this.recordTime });
    const day = input.start?.date;
    this.forms = new Map<string, Form>([
      ['event', this.event],
      ['todo', this.todo],
      ...specialDayKinds.map(kind => [kind, new SpecialDayFormState(services, { kind, day })] as const),
      [newRecordKind, this.record],
    ]);
    this.left = new LeftText(services.get(formDraftsKey), this, { kind: 'event' });
    for (const form of this.forms.values()) form.left = this.left;
    this.seen = [this.form];
    this.tabs.index.listen(() => this.changeTab());
  }

  specialDay(kind: SpecialDayKind): SpecialDayFormState {
    return this.forms.get(kind) as SpecialDayFormState;
  }

  /** The form of the chosen tab. */
  get form(): Form {
    return this.forms.get(this.kinds[this.tabs.index.value] ?? '') ?? this.event;
  }

  get hasUnsavedText(): boolean {
    return this.typed.some(form => form.hasUnsavedText);
  }

  get unsaved(): Unsaved | null {
    return together(this.typed.flatMap(form => form.unsaved ?? []));
  }

  canTake(kind: string): boolean {
    return this.kinds.some(each => each === kind);
  }

  take(forms: JsonObject): void {
    const kinds = Object.keys(forms);
    this.seen = kinds.flatMap(kind => this.forms.get(kind) ?? []);
    this.passed.clear();
    for (const form of this.forms.values()) form.take(forms);
    this.tabs.moveTo(this.kinds.findIndex(kind => kind === kinds.at(-1)));
  }

  followToday(): void {
    for (const form of [this.event, this.todo, this.record]) form.followToday();
  }

  /** The term by whose weeks 第10周 was counted, where nobody has said it. */
  get guessedTerm(): string | null {
    const { form, services } = this;
    return isDated(form) ? guessedTerm(services, form.title.text) : null;
  }

  /** The special day that the title of an event or todo tells of. Null: none. */
  get specialDayMeant(): SpecialDayKind | null {
    const { form, kinds, services } = this;
    const kind = isDated(form) && specialDayMeant(form.title.text, services.get(deviceKey).clock.now);
    return kind && kinds.includes(kind) ? kind : null;
  }

  /** Makes the item a special day. True once it is stored. Where its day is not known, the user chooses it there. */
  async makeSpecialDay(kind: SpecialDayKind): Promise<boolean> {
    const [title] = this.form.words;
    this.tabs.moveTo(this.kinds.indexOf(kind));
    const form = this.specialDay(kind);
    const isKnown = form.fields.name === title && (form.isDateTyped || form.hasOwnDate);
    return isKnown && form.save();
  }

  /** Called when an item was saved. All tabs are empty then, and what had no place in that item is offered. */
  sent(): void {
    this.hasSaved = true;
    const { form: saved } = this;
    const others = this.typed.filter(form => form !== saved);
    const left = others.flatMap(form => {
      const [text] = wordsBeside(saved, form);
      return form.unsaved && text ? { ...form.unsaved, text } : [];
    });
    for (const form of this.seen) if (form !== saved) form.clear();
    if (left.length > 0) this.left.offer(together(left));
    // Other forms say themselves where their item is. That of a special day does not, since it is mostly opened from
    // the list in which the day then stands.
    if (saved instanceof SpecialDayFormState) tellNextDay(this.services, saved);
  }

  private changeTab(): void {
    const { form, seen, passed } = this;
    const named = seen.findLast(isNamed);
    const dated = seen.findLast(isDated);
    this.seen = [...seen.filter(other => other !== form), form];
    if (named && isNamed(form) && form !== named) {
      // A special day with a title of its own keeps it: 妈妈 with her date does not become 体检.
      const hasOwnTitle = form.hasTitle && !passed.has(form);
      if (dated && isDated(form) && form !== dated) this.carryItem(dated, form);
      if (!hasOwnTitle) form.setName(named.words[0] ?? '');
      if (!isDated(form) && isDated(named)) carryDay(named, form);
      for (const other of seen) if (isNamed(other) && hasPassed(other, form)) passed.add(other);
    }
    passed.delete(form);
    this.left.keep();
  }

  private get typed(): readonly Form[] {
    return this.seen.filter(form => !this.passed.has(form));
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

  /** Whether the next full hour is tomorrow's first. An event then begins tomorrow, and a todo is one of the whole day. */
  private get hasNoHourLeft(): boolean {
    const { start } = this.input;
    const { now } = this.services.get(deviceKey).clock;
    return now.hour === 23 && start?.isMidnight === true && start.isSameDay(now);
  }

  /** The start of a new event. */
  private get eventStart(): DateTime | undefined {
    const { start } = this.input;
    const isUsuallyTimed = !isUsuallyAllDay(this.services.get(appSettingsKey));
    return this.hasNoHourLeft && isUsuallyTimed ? start?.addDays(1) : start;
  }

  /** The time of a new record. What has happened today is of this moment, unless an earlier hour was chosen. */
  private get recordTime(): DateTime | undefined {
    const { start } = this.input;
    const { now } = this.services.get(deviceKey).clock;
    return start?.isSameDay(now) && (start.isMidnight || start.isAfter(now)) ? undefined : start;
  }
}

function isDated(form?: Form): form is DatedForm {
  return form instanceof ItemForm;
}

function isNamed(form?: Form): form is NamedForm {
  return isDated(form) || form instanceof SpecialDayFormState;
}

/**
 * Takes the day of an item along to the form of a special day. A day that is said by the title goes along with that.
 */
function carryDay({ section, title, hasOwnDates }: DatedForm, to: SpecialDayFormState): void {
  const { start, specialData } = section.formDates;
  if (start && hasOwnDates && title.spans.length === 0) to.takeDay(start.date, specialData?.isLunar === true);
}

/** The texts of a form that the other one does not have. The title comes last: it mostly goes along. */
function wordsBeside(other: Form, { words: [title = '', ...words] }: Form): readonly string[] {
  return [...words, title].filter(text => text.trim() !== '' && !other.words.includes(text));
}

function hasPassed(form: NamedForm, to: NamedForm): boolean {
  return wordsBeside(to, form).length === 0 && (isDated(form) || !form.hasOwnDate);
}

function together(parts: readonly Unsaved[]): Unsaved | null {
  const last = parts.at(-1);
  return last ? { text: last.text, forms: Object.assign({}, ...parts.map(({ forms }) => forms)) } : null;
}
