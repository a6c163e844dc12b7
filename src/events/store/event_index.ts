import type { CalendarEvent } from '../model/calendar_event.ts';
import { findEvent, seriesIdOf } from './find_event.ts';

/** Events in memory, and the ways to find them. Remote ids and categories are compared without blanks around them. */
export abstract class EventIndex {
  private readonly eventsById = new Map<string, CalendarEvent>();
  private readonly idByRemoteId = new Map<string, string>();
  private readonly idsByCategory = new Map<string, Set<string>>();
  private list: readonly CalendarEvent[] | null = null;

  protected readonly stored = (id: string) => this.eventsById.get(id);

  get events(): readonly CalendarEvent[] {
    this.list ??= [...this.eventsById.values()];
    return this.list;
  }

  /** What is stored under this id, else the occurrence or the milestone that has it. */
  getEvent(id: string): CalendarEvent | null {
    return findEvent(this.stored, id);
  }

  seriesIdOf(id: string): string {
    return seriesIdOf(this.stored, id);
  }

  eventsOfCategory(categoryId: string): readonly CalendarEvent[] {
    return [...(this.idsByCategory.get(categoryId.trim()) ?? [])].flatMap(id => this.stored(id) ?? []);
  }

  findByRemoteId(remoteId: string): CalendarEvent | null {
    return this.stored(this.idByRemoteId.get(remoteId.trim()) ?? '') ?? null;
  }

  /** Two calendars may hold copies with one remote id, of which `findByRemoteId` knows the last. */
  findByRemoteIdInCategory(remoteId: string, categoryId: string): CalendarEvent | null {
    const key = remoteId.trim();
    if (!key) return null;
    const indexed = this.findByRemoteId(key);
    if (indexed?.categoryId.trim() === categoryId.trim()) return indexed;
    return this.eventsOfCategory(categoryId).find(event => event.remoteId.trim() === key) ?? null;
  }

  protected replaceIndex(events: readonly CalendarEvent[]): void {
    for (const map of [this.eventsById, this.idByRemoteId, this.idsByCategory]) map.clear();
    this.list = null;
    for (const event of events) this.updateIndex(event.id, event);
  }

  protected updateIndex(id: string, event: CalendarEvent | null): void {
    const previous = this.eventsById.get(id);
    if (previous && previous.remoteId !== event?.remoteId) this.removeFromRemoteIdIndex(previous);
    if (previous && previous.categoryId !== event?.categoryId) this.removeFromCategoryIndex(previous);
    this.list = null;
    if (!event) {
      this.eventsById.delete(id);
      return;
    }
    this.eventsById.set(id, event);
    const remoteId = event.remoteId.trim();
    if (remoteId) this.idByRemoteId.set(remoteId, id);
    const categoryId = event.categoryId.trim();
    const ids = this.idsByCategory.get(categoryId);
    if (ids) ids.add(id);
    else this.idsByCategory.set(categoryId, new Set([id]));
  }

  private removeFromRemoteIdIndex({ id, remoteId }: CalendarEvent): void {
    const key = remoteId.trim();
    if (this.idByRemoteId.get(key) === id) this.idByRemoteId.delete(key);
  }

  private removeFromCategoryIndex({ id, categoryId }: CalendarEvent): void {
    const key = categoryId.trim();
    const ids = this.idsByCategory.get(key);
    ids?.delete(id);
    if (ids?.size === 0) this.idsByCategory.delete(key);
  }
}
