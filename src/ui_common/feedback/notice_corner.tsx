import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import styles from './corner_card.module.css';
import { strayPause } from './stray_presses.tsx';
import { keepHeard } from './use_heard_over_dialogs.tsx';

/** Milliseconds for which cards lie over the page, unless the mouse or the focus is on one of them. */
const readingTime = 10_000;

/** Milliseconds for which the mouse must have rested before cards fold: it may be on its way to one of them. */
const restTime = 1_000;

/** Windows so narrow that the cards cover the page: there they fold as soon as somebody goes on with something. */
const overPage = '(width < 664px) and (orientation: portrait)';

/** The place of the cards in a window. After a while each folds into a line, which moves nothing on the page. */
export class NoticeCorner {
  readonly isFolded = new ValueNotifier(false);
  /** Where folded cards stand in place of the corner. Null on phones. */
  readonly rail = new ValueNotifier<Element | null>(null);
  readonly element: HTMLElement;
  private cancelFold: Cancel = () => {};
  private movedAt = Number.NEGATIVE_INFINITY;
  private foldedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly page: Document,
    private readonly clock: Clock,
  ) {
    this.element = page.createElement('div');
    this.element.className = styles.corner ?? '';
    this.element.role = 'status';
    // A press on a card leaves the focus in the field that has it.
    this.element.addEventListener('mousedown', event => event.preventDefault());
    for (const begin of ['pointerenter', 'focusin']) {
      this.element.addEventListener(begin, () => this.cancelFold());
    }
    for (const end of ['pointerleave', 'focusout'])
      this.element.addEventListener(end, () => this.foldLater());
    page.addEventListener('pointermove', () => {
      this.movedAt = this.clock.instant;
    });
    for (const sign of ['click', 'input']) {
      page.addEventListener(sign, event => {
        if (this.isInTheWay(event)) this.setFolded(true);
      });
    }
    this.element.addEventListener('click', event => this.holdOff(event), { capture: true });
    page.body.append(this.element);
    keepHeard(this.element);
  }

  /** Shows the cards as a whole, for a while. Also called when another card has come. */
  unfold(): void {
    this.setFolded(false);
    this.foldLater();
  }

  private foldLater(wait = readingTime): void {
    this.cancelFold();
    this.cancelFold = this.clock.after(wait, () => {
      const isResting = this.clock.instant - this.movedAt >= restTime;
      if (isResting) this.setFolded(true);
      else this.foldLater(restTime);
    });
  }

  private isInTheWay(event: Event): boolean {
    if (event.composedPath().includes(this.element)) return false;
    if (this.page.defaultView?.matchMedia(overPage).matches) return true;
    // Otherwise nobody would see what is typed below the cards.
    return event.type === 'input' && event.target instanceof Element && lieOver(this.element, event.target);
  }

  /**
   * Stops a press on a line that has just appeared: it may still be meant for the button of the page that was there.
   */
  private holdOff(event: MouseEvent): void {
    // A click by keyboard is meant for whatever has the focus.
    if (event.detail > 0 && event.timeStamp - this.foldedAt < strayPause) event.stopPropagation();
  }

  private setFolded(isFolded: boolean): void {
    // Only the time of an event can be compared with that of a press.
    if (isFolded && !this.isFolded.value) this.foldedAt = new Event('folded').timeStamp;
    this.element.toggleAttribute('data-folded', isFolded);
    this.isFolded.value = isFolded;
  }
}

function lieOver(cards: Element, field: Element): boolean {
  const [above, below] = [cards.getBoundingClientRect(), field.getBoundingClientRect()];
  const isBeside = above.right <= below.left || above.left >= below.right;
  return !isBeside && above.bottom > below.top && above.top < below.bottom;
}

const corners = new WeakMap<Document, NoticeCorner>();

/** The corner of a window, which has only one. */
export function noticeCornerOf(page: Document, clock: Clock): NoticeCorner {
  const corner = corners.get(page) ?? new NoticeCorner(page, clock);
  corners.set(page, corner);
  return corner;
}
