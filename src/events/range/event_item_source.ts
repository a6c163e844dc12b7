import type { CalendarEvent } from '../model/calendar_event.ts';
import { anniversaryMilestoneItems } from '../special_days/anniversary_milestone_items.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';
import type { ItemSource } from './item_source.ts';

/** The user's events, and the milestones of the anniversaries among them. */
export class EventItemSource implements ItemSource {
  private readonly anniversaries = new WeakMap<CalendarEvent, readonly CalendarEvent[]>();
  private events: readonly CalendarEvent[] = [];
  private items: readonly CalendarEvent[] = [];

  constructor(private readonly store: { readonly events: readonly CalendarEvent[] }) {}

  /** All of them. A list that looks for its next day asks forty times in a row. */
  itemsBetween(): readonly CalendarEvent[] {
    const { events } = this.store;
    if (events !== this.events) {
      this.events = events;
      this.items = events.flatMap(event =>
        event.specialData?.type === 'anniversary' ? this.daysOfAnniversary(event) : event,
      );
    }
    return this.items;
  }

  private daysOfAnniversary(event: CalendarEvent): readonly CalendarEvent[] {
    const known = this.anniversaries.get(event);
    if (known) return known;
    const { annual } = AnniversaryMilestones.fromItem(event);
    const ownDay = annual ? event : event.copyWith({ recurrence: null, reminders: [] });
    const days = [ownDay, ...anniversaryMilestoneItems(event)];
    this.anniversaries.set(event, days);
    return days;
  }
}
