import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { mostMilestoneDays } from '../../calendar_core/lunar/anniversary_occurrence_date.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

export const mostMilestones = 32;
const longestLabel = 12;

/** A day that is celebrated so many days after the first one: 百日. */
export interface MilestoneDays {
  readonly days: number;
  readonly label: string;
}

/** When milestones remind: 0 never, 1 on the day at 09:00, 2 also the day before. */
export type MilestoneReminder = 0 | 1 | 2;

type MilestoneFields = FieldsOf<AnniversaryMilestones>;

/** On which days an anniversary is celebrated. */
export class AnniversaryMilestones {
  readonly annual: boolean;
  /** Whether the days in `nodes` are on the calendar. */
  readonly enabled: boolean;
  /** Whether the first day counts as day 1, not as day 0. */
  readonly includeStart: boolean;
  readonly reminder: MilestoneReminder;
  /** The milestones in ascending order, each number of days once. */
  readonly nodes: readonly MilestoneDays[];

  constructor(values: Changes<MilestoneFields> = {}) {
    this.annual = values.annual ?? true;
    this.enabled = values.enabled ?? false;
    this.includeStart = values.includeStart ?? false;
    this.reminder = values.reminder ?? 1;
    this.nodes = [...(values.nodes ?? [])].sort((a, b) => a.days - b.days);
  }

  copyWith(changes: Changes<MilestoneFields>): AnniversaryMilestones {
    return new AnniversaryMilestones(changedFields<MilestoneFields>(this, changes));
  }

  toJson(): JsonObject {
    const { nodes, ...fields } = this;
    return { version: 2, ...fields, nodes };
  }

  static fromItem(item: { readonly specialData: SpecialDateData | null } | null): AnniversaryMilestones {
    const json = item?.specialData?.anniversary;
    // Both versions have the same form.
    if (json?.version !== 1 && json?.version !== 2) return new AnniversaryMilestones();
    const { annual, enabled, includeStart, reminder, nodes } = json;
    return new AnniversaryMilestones({
      annual: annual !== false,
      enabled: enabled === true,
      includeStart: includeStart === true,
      reminder: reminder === 0 || reminder === 2 ? reminder : 1,
      nodes: readNodes(nodes),
    });
  }
}

/** A milestone. Without a label its days name it: 100天. */
export function milestoneDays(days: number, label: string): MilestoneDays {
  return { days, label: [...label].slice(0, longestLabel).join('') || `${days}天` };
}

export function isMilestoneDays(days: unknown): days is number {
  return typeof days === 'number' && Number.isInteger(days) && days >= 1 && days <= mostMilestoneDays;
}

function readNodes(json: unknown): readonly MilestoneDays[] {
  const nodes = new Map<number, MilestoneDays>();
  const list: readonly unknown[] = Array.isArray(json) ? json : [];
  for (const node of list) {
    if (nodes.size === mostMilestones) break;
    if (!isJsonObject(node) || !isMilestoneDays(node.days) || nodes.has(node.days)) continue;
    nodes.set(node.days, milestoneDays(node.days, typeof node.label === 'string' ? node.label : ''));
  }
  return [...nodes.values()];
}

/** Whether only the first day of an anniversary and its milestones are on the calendar. */
export function isCelebratedOnce(item: { readonly specialData: SpecialDateData | null }): boolean {
  return item.specialData?.type === 'anniversary' && !AnniversaryMilestones.fromItem(item).annual;
}

/**
 * Whether the calendar shows all days of a series. An anniversary that is not celebrated every year keeps its rule, but
 * only its first day is shown.
 */
export function showsAllDays(series: Pick<RepeatingItem, 'recurrence' | 'specialData'>): boolean {
  return series.recurrence !== null && AnniversaryMilestones.fromItem(series).annual;
}
