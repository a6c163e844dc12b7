import { ValueNotifier } from '../../base/change/change_notifier.ts';

/** Which of several tabs is chosen. Belongs to the state of the page that has the tabs. */
export class TabController {
  readonly index: ValueNotifier<number>;
  /** Where the pages stand. Between two whole numbers while the user swipes from one page to the next. */
  readonly position: ValueNotifier<number>;

  constructor(initialIndex = 0) {
    this.index = new ValueNotifier(initialIndex);
    this.position = new ValueNotifier(initialIndex);
  }

  moveTo(position: number): void {
    this.position.value = position;
    this.index.value = Math.round(position);
  }
}
