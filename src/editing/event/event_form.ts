import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import {
  type CalendarAccountManager,
  calendarAccountManagerKey,
} from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { isLocalAccountCategory, isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import { canMoveAnywhere, isMoveAway } from '../../events/operations/move_away.ts';
import { openedItem } from '../../events/operations/opened_item.ts';
import { type SaveOutcome, saveEditedEvent, saveNewEvent } from '../../events/operations/save_event.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import { MissingCalendarError } from '../../events/store/missing_calendar_error.ts';
import { datesOf } from '../../form_parts/date_section/item_dates.ts';
import { defaultNewItemCategory } from '../create/default_new_item_category.ts';
import { ItemForm } from '../form/item_form.ts';

export interface EventFormInput {
  /** The id of a stored event or one of its days ("ID__2026-03-01"); none for a new one. */
  readonly id?: string | undefined;
  /** The start of a new event; without it the next full hour. */
  readonly start?: DateTime | undefined;
  /** The title of a new event, which is read like a typed one. */
  readonly text?: string | undefined;
}

const newEventColor = 0xff2196f3;

/** What is typed and chosen for one event. */
export class EventFormState extends ItemForm<CalendarEvent> {
  categoryId = '';
  /** Whether the chosen calendar is gone, and the form stands on another one. */
  hasLostCalendar = false;

  private readonly calendars: CalendarAccountManager;
  private readonly events: EventManager;

  constructor(services: Services, { id, start, text }: EventFormInput = {}) {
    const found = id ? findEvent(services, id) : null;
    const isStored = found !== null && !found.isDraft;
    const events = services.get(eventManagerKey);
    const item = found ?? new CalendarEvent({});
    super(services, { kind: 'event', item, isStored, items: () => events.events });
    this.events = events;
    this.calendars = services.get(calendarAccountManagerKey);
    if (!isStored) this.begin(found, start);
    this.open(text, { areDatesDrawn: found?.isDraft });
    this.keepsCalendar();
  }

  get canRepeat(): boolean {
    return this.events.detached || !isReadOnlyCategory(this.calendars, this.categoryId);
  }

  /** Whether the form may close while it saves. Two servers have a say in a move to another account. */
  get canCloseWhileSaving(): boolean {
    return this.isStored && isMoveAway(this.services, this.opened.categoryId, this.categoryId);
  }

  /** Whether the event is on its way to another account. */
  get isMoving(): boolean {
    return this.services.get(calendarMoveLockKey).isEventMoving(this.events.seriesIdOf(this.opened.id));
  }

  /** Whether a repeat can leave out days by the holidays. Outside calendars know nothing of statutory days. */
  get smartSkipEnabled(): boolean {
    return isLocalAccountCategory(this.calendars, this.categoryId);
  }

  /** Whether the event can go to a calendar. One that is stored goes only where it can be seen. */
  canMoveTo(category: CalendarCategory): boolean {
    const { categoryId } = this.opened;
    if (this.isNew || category.id === categoryId) return category.isWritable;
    return canMoveAnywhere(this.services, categoryId, category);
  }

  setCategory(id: string): void {
    this.categoryId = id;
    this.hasLostCalendar = false;
    const { recurrence } = this.section.dates;
    if (this.isNew && recurrence && !this.smartSkipEnabled) {
      this.section.takeRule(recurrence.copyWith({ skipHolidays: false, skipAdjustedWorkdays: false }));
    }
    this.changed();
  }

  protected override takeFields(event: CalendarEvent): void {
    super.takeFields(event);
    this.categoryId = event.categoryId;
  }

  protected override edited(title: string): CalendarEvent {
    const { location, description, categoryId } = this;
    return this.opened.copyWith({ title, location, description, categoryId, ...this.section.fields });
  }

  protected override rowOf(event: CalendarEvent): JsonObject {
    return { ...event.toDbMap() };
  }

  protected override readRow(row: JsonObject): CalendarEvent {
    return CalendarEvent.fromJson(row);
  }

  protected override isSound(): boolean {
    return this.keepsCalendar();
  }

  protected override storeItem(event: CalendarEvent): Promise<SaveOutcome> {
    return this.isStored
      ? saveEditedEvent(this.services, this.opened, event)
      : saveNewEvent(this.services, event);
  }

  protected override find(id: string): CalendarEvent | null {
    return findEvent(this.services, id);
  }

  protected override get choices() {
    const { categoryId } = this.changes;
    return categoryId === undefined ? {} : { lastEventCategoryId: categoryId };
  }

  protected override newItem(): CalendarEvent {
    // Colour and star are handed in, or the look of an event that was deleted meanwhile would be lost.
    const { color, star } = this.opened;
    const { categoryId, section } = this;
    return new CalendarEvent({ color: color ?? newEventColor, star, categoryId, ...section.fields });
  }

  protected override tellOf(error: unknown): void {
    if (error instanceof MissingCalendarError) this.keepsCalendar();
    else super.tellOf(error);
  }

  /** Sets up a new event. A range that was drawn on the calendar is one that has its dates already. */
  private begin(drawn: CalendarEvent | null, start: DateTime | undefined): void {
    this.section.begin({ start: drawn?.start ?? start, allDay: drawn?.allDay });
    if (drawn) this.section.change(datesOf(drawn));
    this.categoryId = drawn?.categoryId ?? defaultNewItemCategory(this.settings, this.calendars);
    this.opened = drawn
      ? drawn.copyWith({ isDraft: false, reminders: this.section.reminders })
      : this.newItem();
  }

  /**
   * Whether the chosen calendar is still there. If it was deleted, the form offers another one, and the user presses
   * again.
   */
  private keepsCalendar(): boolean {
    if (this.events.detached || this.calendars.findCalendarCategory(this.categoryId)) return true;
    this.categoryId = defaultNewItemCategory(this.settings, this.calendars);
    this.hasLostCalendar = true;
    this.changed();
    return false;
  }
}

/** Finds an event as its form shows it: a Google calendar gives its reminders to events that have none of their own. */
function findEvent(services: Services, id: string): CalendarEvent | null {
  const event = openedItem(id, other => services.get(eventManagerKey).getEvent(other));
  if (!event) return null;
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(event.categoryId);
  return event.copyWith({ reminders: event.effectiveReminders(category?.googleDefaultReminders ?? null) });
}
