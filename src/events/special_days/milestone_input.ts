import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { anniversaryOccurrenceDate } from '../../calendar_core/lunar/anniversary_occurrence_date.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import {
  type AnniversaryMilestones,
  isMilestoneDays,
  milestoneDays,
  mostMilestones,
} from './anniversary_milestones.ts';

export interface MilestoneInput {
  readonly days: string;
  readonly name: string;
  /** The days of the milestone that is being changed, null for a new one. */
  readonly editedDays: number | null;
}

/** The milestones with what the user typed, or what is wrong with it. */
export function submitMilestone(
  milestones: AnniversaryMilestones,
  { days: daysText, name, editedDays }: MilestoneInput,
): { readonly milestones: AnniversaryMilestones } | { readonly error: string } {
  const days = parseInteger(daysText);
  if (!isMilestoneDays(days)) return { error: '请输入 1–36500 之间的天数' };
  const others = milestones.nodes.filter(node => node.days !== editedDays);
  if (others.some(node => node.days === days)) return { error: '该天数已添加' };
  if (editedDays === null && others.length >= mostMilestones) {
    return { error: `最多可设置 ${mostMilestones} 个纪念日期` };
  }
  const node = milestoneDays(days, collapseLineBreaks(name).trim());
  return { milestones: milestones.copyWith({ nodes: [...others, node] }) };
}

/** Why an anniversary with this first day cannot be saved; null when it can. */
export function milestonesError(
  { enabled, includeStart, nodes }: AnniversaryMilestones,
  firstDay: PickedDate,
): string | null {
  if (!enabled) return null;
  if (nodes.length === 0) return '请添加至少一个纪念日期，或关闭天数纪念';
  return nodes.every(({ days }) => anniversaryOccurrenceDate(firstDay, days, includeStart))
    ? null
    : '纪念日期超出支持范围，请调整起始日或天数';
}
