import type { RecordManager } from '../data/record_manager.ts';

interface Tracked {
  readonly name: string;
  /** The category (类别). */
  readonly type: string;
}

/** Names an item with its category, such as 运动 · 跑步. A locked item shows its name alone. */
export function trackerTitle(trackers: Pick<RecordManager, 'isLocked'>, { name, type }: Tracked): string {
  const isNameOnly = type === '' || trackers.isLocked(name);
  return isNameOnly ? name : `${name} · ${type}`;
}
