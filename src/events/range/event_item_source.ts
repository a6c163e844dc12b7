import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { anniversaryMilestoneItems } from '../special_days/anniversary_milestone_items.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';
import type { ItemSource } from './item_source.ts';
import { mayShow } from './occurrences.ts';

/** The user's events, and the milestones of the anniversaries among them. */
export class EventItemSource implements ItemSource {
  private readonly anniversaries = new WeakMap<CalendarEvent, readonly CalendarEvent[]>();

  constructor(private readonly store: { readonly events: readonly CalendarEvent[] }) {}

  /** All items, on whatever days. */
  get items(): readonly CalendarEvent[] {
    return this.store.events.flatMap(event =>
      event.specialData?.type === 'anniversary' ? this.daysOfAnniversary(event) : event,
    );
  }

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    const days = { first: firstDay.epochDay, last: lastDay.epochDay };
    const items: CalendarEvent[] = [];
    // Few of tens of thousands of events are on these days: a list of all would take longer than to look at them.
    for (const event of this.store.events) {
      if (event.specialData?.type === 'anniversary') items.push(...this.daysOfAnniversary(event));
      else if (mayShow(event, days)) items.push(event);
    }
    return items;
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
