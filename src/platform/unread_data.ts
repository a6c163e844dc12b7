import { ChangeNotifier } from '../base/change/change_notifier.ts';

/** What this window could not read of the user's data. It is kept as it is, and the user hears of it. */
export class UnreadData extends ChangeNotifier {
  private readonly places = new Map<string, Set<string>>();

  /** By where it lies: a file, a table, a preference. */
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
