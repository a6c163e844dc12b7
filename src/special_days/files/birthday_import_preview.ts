/*
 * Keeps which rows of a parsed file the user wants while the preview is open. Each change puts a
 * new set in place inside an update, and the summary, the count and the marks are worked out from
 * that set and the file's result. Confirming hands the chosen rows to the close function.
 */
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { BirthdayCsvParseResult, BirthdayCsvRow } from './birthday_csv.ts';

interface PreviewInput {
  readonly read: BirthdayCsvParseResult;
  readonly close: Close<readonly BirthdayCsvRow[]>;
}

/** State of the choice among the rows of a file. All of them are wanted at first. */
export class BirthdayImportPreviewState extends ViewState<PreviewInput> {
  readonly entries = [...this.props.read.rows.entries()];
  /**
   * Holds the row objects themselves, so two equal lines of a file can be chosen one by one.
   */
  private chosen: ReadonlySet<BirthdayCsvRow> = new Set(this.props.read.rows);

  get summary(): string {
    const { rows, invalidCount, gbkCount } = this.props.read;
    const count =
      invalidCount === 0
        ? `共 ${rows.length} 条可导入生日`
        : `${rows.length} 条可导入，${invalidCount} 条无效`;
    return count + (gbkCount > 0 ? ' · 已兼容读取 GBK 编码' : '');
  }

  get chosenCount(): number {
    return this.chosen.size;
  }

  get isAllChosen(): boolean {
    return this.chosen.size === this.props.read.rows.length;
  }

  isChosen(row: BirthdayCsvRow): boolean {
    return this.chosen.has(row);
  }

  toggle(row: BirthdayCsvRow): void {
    // Works on a copy, so the current set stays unchanged until choose replaces it.
    const chosen = new Set(this.chosen);
    if (!chosen.delete(row)) chosen.add(row);
    this.choose(chosen);
  }

  toggleAll(): void {
    // Clears the choice only when it is complete. With some rows chosen, it chooses all.
    this.choose(new Set(this.isAllChosen ? [] : this.props.read.rows));
  }

  /** Closes with the chosen rows, in the order of the file. */
  confirm(): void {
    this.props.close(this.props.read.rows.filter(row => this.chosen.has(row)));
  }

  private choose(chosen: ReadonlySet<BirthdayCsvRow>): void {
    this.update(() => {
      this.chosen = chosen;
    });
  }
}
