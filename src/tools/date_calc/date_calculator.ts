/*
 * Holds what the tabs of the calculator share: which one is chosen, and the current workday rules.
 * When the table of statutory days reports a new revision, outdated rules are replaced by new ones
 * of the same kind.
 */
import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { WorkdayRules } from './workday_rules.ts';

interface DateCalculatorInput {
  readonly services: Services;
}

/** State of 日期计算: the chosen tab, and the rules by which all tabs tell workdays. */
export class DateCalculatorState extends ViewState<DateCalculatorInput> {
  readonly tabs = new TabController();
  private readonly statutoryDays = this.props.services.get(statutoryDayTableKey);
  /**
   * Field initialisers run in order, so `statutoryDays` must be set before this.
   */
  rules = new WorkdayRules(this.statutoryDays, true);

  override start(): void {
    const refresh = () => {
      if (this.rules.isOutdated) this.chooseRule(this.rules.adjusted);
    };
    this.listen(this.statutoryDays.revision, refresh);
    // Catches a change of the table between the construction and the listening.
    refresh();
  }

  chooseRule(adjusted: boolean): void {
    this.update(() => {
      // A new object reaches the tabs as a changed prop.
      this.rules = new WorkdayRules(this.statutoryDays, adjusted);
    });
  }
}
