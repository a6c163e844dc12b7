import type { Services } from '../../app_state/services.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { formDraftsKey } from '../drafts/form_drafts.ts';
import { EventFormState } from '../event/event_form.ts';
import type { ItemForm } from '../form/item_form.ts';
import { TodoFormState } from '../todo/todo_form.ts';

type Form = ItemForm<CalendarItem>;

/** What a form held when it came into sight. */
type Seen = Pick<Form['section'], 'dates' | 'reminders'> & { readonly texts: string };

const tabKinds = ['event', 'todo'] as const;

interface CreateItemInput extends NewItemInput {
  /** Of the event that stands for a range drawn on the calendar. */
  readonly id?: string | undefined;
}

/** A new item, and whether it is an event or a todo. What is typed goes along when the user changes their mind. */
export class CreateItemState {
  readonly tabs: TabController;
  /** True also while the panel stays open for the next todo. */
  hasSaved = false;
  private eventForm: EventFormState | null = null;
  private todoForm: TodoFormState | null = null;
  private shown: Form;
  private seen: Seen;

  constructor(
    private readonly services: Services,
    private readonly input: CreateItemInput = {},
  ) {
    this.tabs = new TabController(tabKinds.indexOf(input.tab ?? this.tabWithDraft));
    this.shown = this.form;
    this.seen = stateOf(this.shown);
    this.tabs.index.listen(() => this.changeTab());
  }

  get event(): EventFormState {
    this.eventForm ??= new EventFormState(this.services, this.input);
    return this.eventForm;
  }

  get todo(): TodoFormState {
    this.todoForm ??= new TodoFormState(this.services, { ...this.input, id: undefined });
    return this.todoForm;
  }

  /** That of the chosen tab. */
  get form(): Form {
    return tabKinds[this.tabs.index.value] === 'todo' ? this.todo : this.event;
  }

  get hasUnsavedText(): boolean {
    return [this.eventForm, this.todoForm].some(form => form?.hasUnsavedText);
  }

  /** What has been sent is used up on both tabs. */
  sent(): void {
    this.hasSaved = true;
    const other = this.shown === this.eventForm ? this.todoForm : this.eventForm;
    if (other && textsOf(other) === this.seen.texts) other.clear();
    this.seen = stateOf(this.shown);
  }

  private changeTab(): void {
    const { shown, form } = this;
    if (form === shown) return;
    // What was typed into this one alone stays in it.
    const isOwn = form.hasUnsavedText && textsOf(form) !== this.seen.texts;
    if (!isOwn) this.carryOver(shown, form);
    this.shown = form;
    this.seen = stateOf(form);
  }

  private carryOver(from: Form, to: Form): void {
    const { dates, reminders } = this.seen;
    const { section, areDatesShown, location, description } = from;
    const isChosen =
      areDatesShown || this.input.id || section.dates !== dates || section.reminders !== reminders;
    if (section.hasDate && (isChosen || section.isTodo)) {
      to.section.takeOver(section);
      to.areDatesShown = areDatesShown;
    }
    to.title.takeOver(from.title);
    to.setTexts({ location, description });
    from.dropDraft();
  }

  /** Where the user has left something, they find it again, unless they want something else now. */
  private get tabWithDraft(): (typeof tabKinds)[number] {
    if (this.input.id || this.input.text) return 'event';
    const drafts = this.services.get(formDraftsKey);
    return tabKinds.find(kind => drafts.read(kind) !== null) ?? 'event';
  }
}

function stateOf(form: Form): Seen {
  const { dates, reminders } = form.section;
  return { texts: textsOf(form), dates, reminders };
}

function textsOf({ title, location, description }: Form): string {
  return JSON.stringify([title.text, location, description]);
}
