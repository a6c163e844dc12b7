import { ChangeNotifier } from '../base/change/change_notifier.ts';

/** Data of the user's that this window could not read. They are kept as they are, and the user is told. */
export class UnreadData extends ChangeNotifier {
  private readonly places = new Map<string, Set<string>>();

  /** The ids of unread data by the place where they are stored: a file, a table, a preference. */
  get idsByPlace(): ReadonlyMap<string, ReadonlySet<string>> {
    return this.places;
  }

  add(place: string, id: string): void {
    const ids = this.places.get(place) ?? new Set();
    if (ids.has(id)) return;
    this.places.set(place, ids.add(id));
    this.notify();
  }
}
