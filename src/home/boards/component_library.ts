import { ViewState } from '../../ui_common/state/view_state.ts';
import { WidgetBoardItem } from './board_item.ts';
import type { CardBoard } from './card_board.ts';
import type { CardSize } from './card_size.ts';

interface ComponentLibraryInput<Kind extends string> {
  readonly board: CardBoard<Kind>;
  /** Whether the library is a sheet, which shows a single card: always the first one that was found. */
  readonly isSheet: boolean;
}

/** State of 组件库: all kinds of cards, and the one that the user looks at. */
export class ComponentLibraryState<Kind extends string> extends ViewState<ComponentLibraryInput<Kind>> {
  private readonly all = Object.keys(this.props.board.kinds) as Kind[];
  query = '';
  kinds = this.all;
  selected = this.cardOf(this.all[0] as Kind);

  override start(): void {
    this.listen(this.props.board, () => this.update());
  }

  search(query: string): void {
    const { board, isSheet } = this.props;
    const text = query.trim();
    // First comes a card with this very name, then names that begin with the text, names that have it, and
    // descriptions.
    const rankOf = (kind: Kind) => {
      const { title, description } = board.kinds[kind];
      return [
        title === text,
        title.startsWith(text),
        title.includes(text),
        description.includes(text),
      ].indexOf(true);
    };
    const found = this.all
      .map(kind => ({ kind, rank: rankOf(kind) }))
      .filter(({ rank }) => rank >= 0)
      .toSorted((a, b) => a.rank - b.rank);
    this.update(() => {
      this.query = query;
      this.kinds = found.map(({ kind }) => kind);
    });
    const [first] = found;
    if (first && (isSheet || first.rank === 0 || !this.kinds.includes(this.selected.kind)))
      this.select(first.kind);
  }

  select(kind: Kind): void {
    if (kind !== this.selected.kind) this.show(this.cardOf(kind));
  }

  setSize(size: CardSize): void {
    this.show(new WidgetBoardItem(this.selected.kind, size));
  }

  private show(card: WidgetBoardItem<Kind>): void {
    this.update(() => {
      this.selected = card;
    });
  }

  private cardOf(kind: Kind): WidgetBoardItem<Kind> {
    return new WidgetBoardItem(kind, this.props.board.kinds[kind].defaultSize);
  }
}
