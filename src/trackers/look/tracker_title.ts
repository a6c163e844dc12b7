import type { RecordManager } from '../data/record_manager.ts';

interface Tracked {
  readonly name: string;
  /** 类别 */
  readonly type: string;
}

/** 运动 · 跑步. Of a locked item its name alone. */
export function trackerTitle(trackers: Pick<RecordManager, 'isLocked'>, { name, type }: Tracked): string {
  const isNameOnly = type === '' || trackers.isLocked(name);
  return isNameOnly ? name : `${name} · ${type}`;
}
