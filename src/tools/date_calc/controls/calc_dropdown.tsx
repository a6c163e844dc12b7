/*
 * Shows a settings row whose trailing dropdown offers the entries of a record, with the record's
 * keys as values and its texts as labels. The selector for the workday rule builds on it and
 * translates between the two keys of its menu and the boolean that the rules use. Both are
 * controlled: a choice goes to `onChange`, and the row changes when the parent passes the new
 * value.
 */
import { optionSections } from '../../../ui_common/menus/option_sections.ts';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { type WorkdayRules, workdayRuleLabel } from '../workday_rules.ts';
import styles from './calc_cards.module.css';

interface CalcDropdownProps<Value extends string> {
  readonly label: string;
  readonly value: Value;
  /** The texts of all values, in their order. */
  readonly options: Readonly<Record<Value, string>>;
  readonly onChange: (value: Value) => void;
}

/** A row in which the user chooses one of a few options. */
export function CalcDropdown<Value extends string>(props: CalcDropdownProps<Value>) {
  const { label, value, options, onChange } = props;
  // String keys keep the order in which the record lists them, so that order is the order of the
  // menu. Keys that look like whole numbers would move to the front.
  const entries = Object.entries<string>(options).map(([value, label]) => ({ value, label }));
  return (
    <div className={styles.choice}>
      <SettingsRow
        title={label}
        trailing={
          <DropdownField
            label={options[value]}
            semanticLabel={`${label} ${options[value]}`}
            choices={optionSections(entries, value)}
            onChange={chosen => onChange(chosen as Value)}
            minWidth={180}
          />
        }
      />
    </div>
  );
}

interface WorkdayRuleSelectorProps {
  readonly rules: WorkdayRules;
  readonly onChange: (adjusted: boolean) => void;
}

/**
 * The keys exist just for the menu. `WorkdayRuleSelector` maps true to `adjusted` and false to
 * `weekday`, and back.
 */
const workdayRules = { adjusted: workdayRuleLabel(true), weekday: workdayRuleLabel(false) };

export function WorkdayRuleSelector({ rules, onChange }: WorkdayRuleSelectorProps) {
  return (
    <CalcDropdown
      label="工作日规则"
      value={rules.adjusted ? 'adjusted' : 'weekday'}
      options={workdayRules}
      onChange={rule => onChange(rule === 'adjusted')}
    />
  );
}
