import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { alignLegalDayMode } from '../../events/series/legal_day_mode.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { RepeatOptions } from './custom_repeat_editor.ts';

/** The rule of an item. Null: it does not repeat. */
type Repeat = RecurrenceRule | null;

export interface ChosenRepeat {
  readonly rule: Repeat;
}

interface RepeatChooserInput extends RepeatOptions {
  readonly statutoryDays: StatutoryDayTable;
  /** Whether this is a small window, where a choice that leaves nothing to set is final. */
  readonly isCompact: boolean;
  readonly close: Close<ChosenRepeat>;
}

export const repeatPresets: readonly Repeat[] = [
  null,
  new RecurrenceRule({ frequency: 'daily' }),
  new RecurrenceRule({ frequency: 'weekly' }),
  new RecurrenceRule({ frequency: 'monthly' }),
  new RecurrenceRule({ frequency: 'yearly' }),
  new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'] }),
  new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['sa', 'su'] }),
  new RecurrenceRule({ frequency: 'daily', dateFilter: 'legalWorkday' }),
  new RecurrenceRule({ frequency: 'daily', dateFilter: 'legalHoliday' }),
];

/** The state of the chosen repeat: one of the usual rules, or one that the user has put together. */
export class RepeatChooserState extends ViewState<RepeatChooserInput> {
  selected = this.props.rule;
  custom = this.presetIndex < 0 ? this.props.rule : null;

  /** The place of the chosen preset; -1 for a rule of the user's own. A preset that skips days is still that preset. */
  get presetIndex(): number {
    const plain = withSkips(this.selected, null);
    return repeatPresets.findIndex(preset => isSameRule(preset, plain));
  }

  get isCustomSelected(): boolean {
    return this.custom !== null && this.presetIndex < 0 && isSameRule(this.selected, this.custom);
  }

  get customLabel(): string {
    return this.custom ? `自定义（${describeRecurrenceRule(this.custom)}）` : '自定义';
  }

  choosePreset(index: number): void {
    this.select(withSkips(repeatPresets[index] ?? null, this.selected), index === 0);
  }

  chooseCustom(): void {
    this.select(this.custom, true);
  }

  /** Takes over a rule from the editor. */
  takeCustom(rule: RecurrenceRule): void {
    this.custom = repeatPresets.some(preset => isSameRule(preset, rule)) ? null : rule;
    this.select(rule, true);
  }

  takeSkips(rule: RecurrenceRule): void {
    if (this.isCustomSelected) this.custom = rule;
    this.select(rule, false);
  }

  confirm(): void {
    const { start, statutoryDays, close } = this.props;
    close({ rule: this.selected && alignLegalDayMode(this.selected, start, statutoryDays) });
  }

  private select(rule: Repeat, isFinal: boolean): void {
    this.update(() => {
      this.selected = rule;
    });
    if (isFinal && this.props.isCompact) this.confirm();
  }
}

function withSkips(rule: Repeat, from: Repeat): Repeat {
  const { skipHolidays = false, skipAdjustedWorkdays = false } = from ?? {};
  return rule?.copyWith({ skipHolidays, skipAdjustedWorkdays }) ?? null;
}

function isSameRule(a: Repeat, b: Repeat): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
