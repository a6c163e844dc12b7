import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { isUsuallyAllDay } from '../../form_parts/date_section/date_section.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { LeftText, type Unsaved } from '../../form_parts/drafts/left_text.ts';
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
 * A new item, and of which kind it is. It has one title, which goes along when the user changes their mind; between event
 * and todo all goes along. A record keeps its own.
 */
export class CreateItemState {
  readonly kinds: readonly TabKind[];
  readonly tabs: TabController;
  /** True also while the panel stays open for the next todo. */
  hasSaved = false;
  private readonly left: LeftText;
  private readonly forms = new Map<TabKind, Form>();
  /** Those that were in sight, the last one last. */
  private seen: readonly Form[];
  /** Their titles have not gone along: the next tab had one of its own. */
  private readonly apart = new Set<Form>();

  constructor(
    private readonly services: Services,
    private readonly input: CreateItemInput = {},
  ) {
    // What was drawn on the calendar, or belongs into a list of todos, is none.
    const canBeSpecial = !input.id && input.tab !== 'todo';
    this.kinds = canBeSpecial ? [...itemKinds, ...specialDayKinds, newRecordKind] : itemKinds;
    this.tabs = new TabController(this.kinds.indexOf(input.tab ?? 'event'));
    this.left = new LeftText(services.get(formDraftsKey), this, { kind: 'event' });
    this.seen = [this.form];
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
    return this.typed.length > 0;
  }

  get unsaved(): Unsaved | null {
    return this.unsavedIn(this.typed);
  }

  canTake(kind: string): boolean {
    return this.kinds.some(each => each === kind);
  }

  take(forms: JsonObject): void {
    for (const form of this.forms.values()) form.clear();
    const kinds = Object.keys(forms).flatMap(kind => this.kinds.find(each => each === kind) ?? []);
    this.seen = kinds.map(kind => this.formOfTab(kind));
    for (const form of this.seen) form.take(forms);
    this.tabs.moveTo(this.kinds.indexOf(kinds.at(-1) ?? 'event'));
  }

  /** All tabs are empty then. What had no place in the item that was saved is offered. */
  sent(): void {
    this.hasSaved = true;
    const { form: saved } = this;
    const left = this.unsavedIn(this.typed.filter(form => form !== saved));
    for (const form of this.seen) if (form !== saved) form.clear();
    if (left) this.left.offer(left);
    if (saved instanceof SpecialDayFormState) this.tellNextDay(saved);
  }

  /** The others tell that themselves. A special day mostly stands in the list from which it was made. */
  private tellNextDay({ event }: SpecialDayFormState): void {
    const { services } = this;
    const start = event && findSpecialDay(services, event.id)?.nextDate;
    if (start) tellWhereHidden(services, { categoryId: event.categoryId, start, allDay: true });
  }

  private changeTab(): void {
    const { form, seen } = this;
    const named = seen.findLast(isNamed);
    const dated = seen.findLast(isDated);
    this.seen = [...seen.filter(other => other !== form), form];
    this.apart.delete(form);
    if (named && isNamed(form) && form !== named) {
      if (dated && isDated(form) && form !== dated) this.carryItem(dated, form);
      // 妈妈 with her date does not become 体检.
      if (form.hasTitle && form.hasMoreThanTitle) {
        if (named.words[0] !== form.words[0]) this.apart.add(named);
      } else form.setName(named.words[0] ?? '');
    }
    this.left.keep();
  }

  /** Those with words that have not gone along to the one in sight. */
  private get typed(): readonly Form[] {
    return this.seen.filter(form => form.hasUnsavedText && this.ownWords(form).length > 0);
  }

  private ownWords(form: Form): readonly string[] {
    const last = this.seen.at(-1);
    const shown = last === form || this.apart.has(form) ? undefined : last;
    // Title, place and description; or the title alone.
    const shared = isDated(form) && isDated(shown) ? 3 : isNamed(form) && isNamed(shown) ? 1 : 0;
    return form.words.slice(shared).filter(text => text.trim() !== '');
  }

  private unsavedIn(typed: readonly Form[]): Unsaved | null {
    const forms: JsonObject = Object.assign({}, ...typed.map(({ unsaved }) => unsaved?.forms));
    const [last] = typed.slice(-1);
    return last && Object.keys(forms).length > 0 ? { text: this.ownWords(last)[0] ?? '', forms } : null;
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

function isDated(form?: Form): form is DatedForm {
  return form instanceof ItemForm;
}

function isNamed(form?: Form): form is NamedForm {
  return isDated(form) || form instanceof SpecialDayFormState;
}
