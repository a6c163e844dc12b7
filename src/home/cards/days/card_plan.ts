import { noEffects } from '../../../app_state/effects.ts';
import type { Services } from '../../../app_state/services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { userManagerKey } from '../../../cloud/session/user_manager.ts';
import type { Databases } from '../../../platform/sqlite.ts';
import { ShiftKind } from '../../../special_days/shifts/plan/shift_kind.ts';
import { ShiftPlan } from '../../../special_days/shifts/plan/shift_plan.ts';
import { ArrangeManager } from '../../../special_days/shifts/store/arrange_manager.ts';
import type { CardOptions } from '../../../tools/clocks/clock_options.ts';

/** The setting under which a card stores the id of its shift plan. Each account has a choice of its own. */
export function cardPlanKey(services: Services): string {
  return `plan:${services.find(userManagerKey)?.currentUser?.id ?? 'local'}`;
}

/**
 * The shift plan of a card: the chosen one, and no other when that is gone. Without a choice, the one on the calendar.
 */
export function resolveCardPlan(
  plans: readonly ShiftPlan[],
  options: CardOptions,
  key: string,
): ShiftPlan | null {
  const chosenId = options[key];
  if (typeof chosenId === 'number' && Number.isInteger(chosenId) && chosenId >= 0) {
    return plans.find(({ id }) => id === chosenId) ?? null;
  }
  return plans.find(({ enable }) => enable) ?? plans[0] ?? null;
}

const sampleKinds = [
  ['白班', 0xff4c8ee8],
  ['夜班', 0xff7067e8],
  ['休息', 0xff2bae8c],
  ['休息', 0xff2bae8c],
] as const;

/** An example for users who have no plan yet. */
export function sampleShiftPlan({ year, month }: DateTime): ShiftPlan {
  return new ShiftPlan({
    id: 1,
    name: '我的排班',
    enable: true,
    start: DateTime.wall(year, month),
    end: DateTime.wall(year + 1, month),
    workList: sampleKinds.map(
      ([name, color], at) => new ShiftKind({ id: at + 1, index: at + 1, name, color }),
    ),
    dateWorkMap: new Map([[compactDateKey(DateTime.wall(year, month, 15)), 1]]),
  });
}

/** A manager that holds only these plans and stores nothing. */
export function shownPlans(databases: Databases, plans: readonly ShiftPlan[]): ArrangeManager {
  const manager = new ArrangeManager(databases, noEffects);
  manager.replaceAll(plans);
  return manager;
}
