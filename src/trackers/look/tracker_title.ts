import type { RecordIndex } from '../data/record_index.ts';

interface Tracked {
  readonly name: string;
  /** 类别 */
  readonly type: string;
}

/** 运动 · 跑步. Of a locked item its name alone. */
export function trackerTitle(trackers: Pick<RecordIndex, 'categoryByName'>, { name, type }: Tracked): string {
  const isNameOnly = type === '' || trackers.categoryByName(name).isLock;
  return isNameOnly ? name : `${name} · ${type}`;
}
