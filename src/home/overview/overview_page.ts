import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { createNoteFor } from '../../notes/editor/open_note_page.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { type OverviewCard, overviewBoardKey } from '../boards/card_board.ts';
import { cardSpans } from '../boards/card_size.ts';
import { overviewCardKinds } from '../boards/overview_card_kinds.ts';
import { openQuickEntry } from '../cards/lists/open_quick_entry.ts';
import { openRow } from '../rows/open_row.ts';
import type { SummaryRow } from '../rows/summary_row.ts';
import type { CardHost, ShownOnCard } from './card_host.ts';

interface OverviewPageProps {
  readonly services: Services;
  readonly dialogs: OverviewDialogs;
}

/** The dialogs by which the page changes its board. */
export interface OverviewDialogs {
  /** Lets the user add cards. The result is the one to point out. */
  addCards(services: Services): Promise<OverviewCard | null>;
  configure(services: Services, card: OverviewCard): Promise<void>;
  /** Opens the menu of a card. The result is the card to point out. */
  showMenu(
    services: Services,
    card: OverviewCard,
    point: Point,
    remove: () => void,
  ): Promise<OverviewCard | null>;
}

/** How long a card is pointed out, and how long 撤销 is offered, in milliseconds. */
const highlightTime = 3_000;
const undoTime = 5_000;

/** 我的主页: the cards that the user has laid out. */
export class OverviewPageState extends ViewState<OverviewPageProps> implements CardHost {
  /** The card that is pointed out. A new object each time, also for the same card. */
  readonly highlighted = new ValueNotifier<{ readonly id: string } | null>(null);

  readonly board = this.props.services.get(overviewBoardKey);
  private readonly clock = this.props.services.get(deviceKey).clock;
  private isCreating = false;
  private endHighlight: Cancel = () => {};
  private takeUndoAway: Cancel = () => {};

  override start(): void {
    this.listen(this.board, () => this.update());
    this.listen(this.props.services.get(tickerKey).days, () => this.followToday());
    this.followToday();
  }

  override stop(): void {
    this.takeUndoAway();
  }

  async createNote(): Promise<void> {
    // The button may be pressed again before the note covers it.
    if (this.isCreating) return;
    this.isCreating = true;
    await createNoteFor(this.props.services).finally(() => {
      this.isCreating = false;
    });
  }

  async addCards(): Promise<void> {
    this.highlight(await this.props.dialogs.addCards(this.props.services));
  }

  reportVisible(cards: readonly OverviewCard[]): void {
    for (const card of cards) this.board.report('visible', card);
  }

  reset(): void {
    this.offerUndo('已恢复默认布局', this.board.reset());
  }

  remove(card: OverviewCard): void {
    const { title } = overviewCardKinds[card.kind];
    this.offerUndo(`已移除${title} · ${cardSpans[card.size].label}`, this.board.remove(card));
  }

  async showMenu(card: OverviewCard, point: Point): Promise<void> {
    const { services, dialogs } = this.props;
    this.highlight(await dialogs.showMenu(services, card, point, () => this.remove(card)));
  }

  configure(card: OverviewCard): void {
    void this.props.dialogs.configure(this.props.services, card);
  }

  /** Points out a card, to show where it is now. */
  private highlight(card: OverviewCard | null): void {
    if (!card || this.isGone) return;
    this.endHighlight();
    this.highlighted.value = { id: card.id };
    this.endHighlight = this.after(this.clock, highlightTime, () => {
      this.highlighted.value = null;
    });
  }

  setDate(card: OverviewCard, date: DateTime): void {
    this.board.setDate(card, date.isSameDay(this.clock.today) ? null : date.date);
  }

  openDate(card: OverviewCard, date: DateTime): void {
    this.board.report('open_date', card);
    this.props.services.get(calendarPagesKey).openCalendarAtDate?.(date);
  }

  openRow(card: OverviewCard, row: SummaryRow, anchor: Anchor): void {
    this.board.report('open_entry', card);
    openRow(this.props.services, row, anchor, {
      size: card.size,
      openDate: date => this.props.services.get(calendarPagesKey).openCalendarAtDate?.(date),
    });
  }

  openTool(card: OverviewCard, id: string): void {
    this.board.report('open_tool', card);
    openQuickEntry(this.props.services, id);
  }

  open(card: OverviewCard, openPage: (shown: ShownOnCard) => void): void {
    const { services } = this.props;
    this.board.report('open', card);
    openPage({
      services,
      pages: services.get(pageOpenerKey),
      date: this.board.dateOf(card) ?? this.clock.today,
      options: this.board.optionsOf(card),
    });
  }

  /**
   * Follows midnight. A card whose chosen day has become today goes on with that; any other chosen day stays until the
   * board forgets it.
   */
  private followToday(): void {
    const { today } = this.clock;
    for (const card of this.board.items) {
      if (this.board.dateOf(card)?.isSameDay(today)) this.board.setDate(card, null);
    }
  }

  private offerUndo(text: string, undo: () => void): void {
    const toasts = this.props.services.get(toastCenterKey);
    this.takeUndoAway = toasts.showToast(text, {
      action: { label: '撤销', run: undo },
      milliseconds: undoTime,
      owner: this,
    });
  }
}
