import { ItemIndex } from '../../storage/item_index.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { findEvent, seriesIdOf } from './find_event.ts';

/** Events in memory, and the ways to find them. Categories are compared without blanks around them. */
export abstract class EventIndex extends ItemIndex<CalendarEvent> {
  private readonly idsByCategory = new Map<string, Set<string>>();

  get events(): readonly CalendarEvent[] {
    return this.items;
  }

  /** Finds the event that is stored under this id, else the occurrence or the milestone that has it. */
  getEvent(id: string): CalendarEvent | null {
    return findEvent(this.stored, id);
  }

  seriesIdOf(id: string): string {
    return seriesIdOf(this.stored, id);
  }

  eventsOfCategory(categoryId: string): readonly CalendarEvent[] {
    return [...(this.idsByCategory.get(categoryId.trim()) ?? [])].flatMap(id => this.stored(id) ?? []);
  }

  /**
   * Finds an event of one calendar. Another calendar may hold a copy with the same remote id, and `findByRemoteId`
   * knows only the last.
   */
  findByRemoteIdInCategory(remoteId: string, categoryId: string): CalendarEvent | null {
    const key = remoteId.trim();
    if (!key) return null;
    const indexed = this.findByRemoteId(key);
    if (indexed?.categoryId.trim() === categoryId.trim()) return indexed;
    return this.eventsOfCategory(categoryId).find(event => event.remoteId.trim() === key) ?? null;
  }

  protected override updateIndex(id: string, event: CalendarEvent | null): void {
    const previous = this.stored(id);
    if (previous && previous.categoryId !== event?.categoryId) this.removeFromCategoryIndex(previous);
    super.updateIndex(id, event);
    if (!event) return;
    const categoryId = event.categoryId.trim();
    const ids = this.idsByCategory.get(categoryId);
    if (ids) ids.add(id);
    else this.idsByCategory.set(categoryId, new Set([id]));
  }

  private removeFromCategoryIndex({ id, categoryId }: CalendarEvent): void {
    const key = categoryId.trim();
    const ids = this.idsByCategory.get(key);
    ids?.delete(id);
    if (ids?.size === 0) this.idsByCategory.delete(key);
  }
}
