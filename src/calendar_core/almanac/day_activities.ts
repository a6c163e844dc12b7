/*
 * Looks up the almanac row for a day's month branch and its place among the sixty pairs, then
 * settles conflicts between the two lists. An empty list becomes 无 before merging, so `mergeYiJi`
 * can tell a side that named nothing from one whose names were all struck out.
 */
import type { LunarDate } from '../lunar/lunar_date.ts';
import { almanacRow } from './almanac_table.ts';

/** What a day suits and what it forbids. */
export interface DayYiJi {
  readonly yi: readonly string[];
  readonly ji: readonly string[];
}

const none = '无';
const nothingSuits = '诸事不宜';
const nothingElse = '馀事勿取';

export function dayYiJi(date: LunarDate): DayYiJi {
  const row = almanacRow(date.monthGanzhiAtTime.branchIndex, date.dayGanzhi.position);
  return mergeYiJi(orNone(row.yi), orNone(row.ji));
}

/** Joins what the book names on either side. What stands on both is forbidden. */
export function mergeYiJi(suits: readonly string[], forbids: readonly string[]): DayYiJi {
  const isLimited =
    suits.includes(nothingSuits) || suits.includes(nothingElse) || forbids.includes(nothingSuits);
  const yi = [...new Set(suits)].filter(name => name !== none && !forbids.includes(name));
  const ji = [...new Set(forbids)].filter(name => name !== none);
  const hasActivity = yi.some(name => name !== nothingSuits);
  // Without a limiting phrase or 无, `yi` stays empty when all that suits is also forbidden, as
  // with 嫁娶 alone on both sides.
  if (yi.length === 0) yi.push(...(isLimited ? [nothingSuits] : suits.includes(none) ? [none] : []));
  // 祭祀 and 馀事勿取 against 嫁娶 leave an activity under a limit, so `ji` becomes 嫁娶, 馀事勿取.
  if (hasActivity && isLimited && !ji.includes(nothingElse)) ji.push(nothingElse);
  if (ji.length === 0 && forbids.includes(none)) ji.push(none);
  return { yi, ji };
}

function orNone(names: readonly string[]): readonly string[] {
  return names.length > 0 ? names : [none];
}
