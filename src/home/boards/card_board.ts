import type { DataStore } from '../../app_state/data_store.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Preferences } from '../../platform/preferences.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { BoardContent, BoardForm } from './board_form.ts';
import { type StoredCard, WidgetBoardItem } from './board_item.ts';
import { reportCardEvent } from './card_events.ts';
import { type CardKindTable, findKind } from './card_kind.ts';
import { copyOptionsIfMissing } from './card_options.ts';
import type { CardSize } from './card_size.ts';
import type { MonthCardKind } from './month_card_kinds.ts';
import type { OverviewCardKind } from './overview_card_kinds.ts';

/** The cards that the user has laid out, on 我的主页 or beside the month. A change is seen at once, and then stored. */
export class CardBoard<Kind extends string> extends ChangeNotifier implements DataStore {
  readonly label: string;
  readonly contents: DataStore['contents'];
  readonly kinds: CardKindTable<Kind>;
  /** The cards that are seen, in their order. The same list until it changes. */
  items: readonly WidgetBoardItem<Kind>[] = [];
  isEditing = false;
  /** Why the last change is not stored; `save` tries again. Null when all is stored. */
  error: string | null = null;

  private content: BoardContent;
  /** The days that the user has chosen on single cards, until the app ends. */
  private readonly dates = new Map<string, DateTime>();
  private readonly saves = new SerialQueue();
  private lastSave = 0;

  constructor(
    private readonly form: BoardForm<Kind>,
    private readonly preferences: Preferences,
    private readonly usage: UsageEvents,
  ) {
    super();
    this.label = form.surface;
    this.contents = form.contents;
    this.kinds = form.kinds;
    // Read at once, so that nobody ever sees, or stores, a board without its cards.
    this.content = form.read(preferences);
    this.items = this.seenCards();
  }

  async load(): Promise<void> {
    const { isOutdated, ...content } = this.form.read(this.preferences);
    this.content = content;
    this.items = this.seenCards();
    if (isOutdated) this.save();
    else this.notify();
  }

  async finishWrites(): Promise<void> {
    await this.saves.run(() => {});
  }

  setEditing(isEditing: boolean): void {
    if (isEditing === this.isEditing) return;
    this.isEditing = isEditing;
    this.notify();
  }

  contains({ id }: WidgetBoardItem<Kind>): boolean {
    return this.content.cards.some(card => card.id === id);
  }

  /** Adds a card. False when it lies there already. */
  add(item: WidgetBoardItem<Kind>): boolean {
    if (this.contains(item) || !this.hasSize(item)) return false;
    this.change({ cards: [...this.content.cards, item] });
    this.report('add', item);
    return true;
  }

  /** Removes a card. The result puts it back. */
  remove(item: WidgetBoardItem<Kind>): () => void {
    const place = this.content.cards.findIndex(({ id }) => id === item.id);
    if (place < 0) return () => {};
    this.change({ cards: this.content.cards.toSpliced(place, 1) });
    this.report('remove', item);
    return () => {
      if (this.contains(item)) return;
      this.change({ cards: this.content.cards.toSpliced(place, 0, item) });
      this.report('undo_remove', item);
    };
  }

  /** Lays out the cards of a new user. The result takes that back. */
  reset(): () => void {
    const { cards } = this.content;
    this.change({ cards: this.form.defaultCards });
    this.report('reset');
    return () => {
      this.change({ cards });
      this.report('undo_reset');
    };
  }

  /**
   * Gives a card another size. The result is the card that has this size now: where one had it already nothing changes,
   * unless the two may change places. Null when there is nothing to resize.
   */
  resize(item: WidgetBoardItem<Kind>, size: CardSize, maySwap = false): WidgetBoardItem<Kind> | null {
    const target = new WidgetBoardItem(item.kind, size);
    if (size === item.size || !this.contains(item) || !this.hasSize(target)) return null;
    const isTaken = this.contains(target);
    if (isTaken && !maySwap) return target;

    const changed = new Map([
      [item.id, target],
      [target.id, item],
    ]);
    const { cards, options } = this.content;
    const date = this.dates.get(item.id);
    if (!isTaken && date && !this.dates.has(target.id)) this.dates.set(target.id, date);
    this.change({
      cards: cards.map(card => changed.get(card.id) ?? card),
      options: isTaken ? options : copyOptionsIfMissing(options, item.id, target.id),
    });
    this.report('resize', target, item.size);
    return target;
  }

  /** Moves a card to a place among `items`, or to the nearest one that there is. */
  move(item: WidgetBoardItem<Kind>, index: number): void {
    const others = this.items.filter(({ id }) => id !== item.id);
    if (others.length < this.items.length) this.arrange(others.toSpliced(Math.max(index, 0), 0, item));
  }

  /**
   * Puts the cards in another order. `ids` must name all `items`: else they are from before another change, and do not
   * count.
   */
  reorder(ids: readonly string[]): void {
    const items = [...new Set(ids)].flatMap(id => this.items.find(item => item.id === id) ?? []);
    if (items.length === this.items.length && ids.length === items.length) this.arrange(items);
  }

  optionsOf({ id }: WidgetBoardItem<Kind>): CardOptions {
    return this.content.options[id] ?? noOptions;
  }

  setOptions(item: WidgetBoardItem<Kind>, options: CardOptions): void {
    if (!this.kinds[item.kind].isConfigurable || !this.contains(item)) return;
    this.change({ options: { ...this.content.options, [item.id]: options } });
    this.report('configure', item);
  }

  /** The day that the user has chosen on the card; null when it follows its board. */
  dateOf({ id }: WidgetBoardItem<Kind>): DateTime | null {
    return this.dates.get(id) ?? null;
  }

  setDate({ id }: WidgetBoardItem<Kind>, date: DateTime | null): void {
    if (date) this.dates.set(id, date);
    else this.dates.delete(id);
    this.notify();
  }

  /** Lets all cards show today again, or the day of the month beside them. */
  forgetDates(): void {
    if (this.dates.size === 0) return;
    this.dates.clear();
    this.notify();
  }

  /** Counts what is done with a card, or with the whole board. */
  report(action: string, item?: WidgetBoardItem<Kind>, previousSize?: CardSize): void {
    reportCardEvent(this.usage, this.form.surface, action, item, previousSize);
  }

  /** Stores the whole board, one save after the other. */
  save(): void {
    const save = ++this.lastSave;
    const changes = this.form.write(this.content);
    this.notify();
    const end = (error: string | null) => {
      // A newer save has the last word.
      if (save !== this.lastSave || error === this.error) return;
      this.error = error;
      this.notify();
    };
    this.saves
      .run(() => this.preferences.write(changes))
      .then(
        () => end(null),
        error => {
          console.error('[CardBoard]', error);
          end('布局未能保存，请重试');
        },
      );
  }

  private hasSize({ kind, size }: WidgetBoardItem<Kind>): boolean {
    return this.kinds[kind].sizes.includes(size);
  }

  private isSeen(card: StoredCard): card is WidgetBoardItem<Kind> {
    return findKind(this.kinds, card.kind)?.sizes.some(size => size === card.size) === true;
  }

  private seenCards(): readonly WidgetBoardItem<Kind>[] {
    return this.content.cards.filter(card => this.isSeen(card));
  }

  /** Puts the seen cards in this order. A card that only a newer version knows stays where it is. */
  private arrange(items: readonly WidgetBoardItem<Kind>[]): void {
    const rest = [...items];
    this.change({ cards: this.content.cards.map(card => (this.isSeen(card) && rest.shift()) || card) });
  }

  private change(changes: Partial<BoardContent>): void {
    this.content = { ...this.content, ...changes };
    if (changes.cards) this.items = this.seenCards();
    this.save();
  }
}

const noOptions: CardOptions = {};

export type OverviewBoard = CardBoard<OverviewCardKind>;
export type OverviewCard = WidgetBoardItem<OverviewCardKind>;
export const overviewBoardKey = new ServiceKey<OverviewBoard>('overviewBoard');

export type MonthCardLayout = CardBoard<MonthCardKind>;
export type MonthCardItem = WidgetBoardItem<MonthCardKind>;
export const monthCardLayoutKey = new ServiceKey<MonthCardLayout>('monthCardLayout');
