import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SettingsSwitchRow } from '../rows/settings_switch_row.tsx';

interface SmartSkipSwitchProps {
  readonly rule: RecurrenceRule | null;
  /** `isWorkdayRule` of the rule and the start: what repeats on workdays skips days off, and the other way round. */
  readonly isWorkdayRule: boolean;
  /** Called with the changed rule. Without this the switch is off and cannot be moved. */
  readonly onChange?: ((rule: RecurrenceRule) => void) | undefined;
}

/** Lets a repeat leave out days by the holidays of the year. A rule of legal days has nothing to skip. */
export function SmartSkipSwitch({ rule, isWorkdayRule, onChange }: SmartSkipSwitchProps) {
  if (!rule || rule.dateFilter) return null;
  const change = (skips: boolean) =>
    onChange?.(
      rule.copyWith({
        skipHolidays: skips && isWorkdayRule,
        skipAdjustedWorkdays: skips && !isWorkdayRule,
      }),
    );
  return (
    <SettingsSwitchRow
      title={isWorkdayRule ? '智能跳过休息日' : '智能跳过工作日'}
      value={onChange !== undefined && (rule.skipHolidays || rule.skipAdjustedWorkdays)}
      onChange={onChange && change}
    />
  );
}
