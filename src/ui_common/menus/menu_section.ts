import type { Color } from '../look/color.ts';

/** One of Material's icons, or a component of the view's own that takes up as much room. */
export type MenuIcon = (props: { readonly className?: string }) => unknown;

/** Draws something in a menu besides its entries. It may close the menu, too, with what was chosen there. */
type DrawInMenu<T> = (choose: (value: T) => void) => unknown;

/** One choice of a menu. */
export interface MenuEntry<T> {
  /** What the menu gives to whoever opened it. */
  readonly value: T;
  readonly label: string;
  readonly icon?: MenuIcon | undefined;
  readonly iconColor?: Color | undefined;
  readonly destructive?: boolean | undefined;
  readonly selected?: boolean | undefined;
  /** Whether the entry can be chosen. It is shown in any case. */
  readonly enabled?: boolean | undefined;
  /** Draws something at the end of the row, such as a count, in place of the check mark. */
  readonly trailing?: DrawInMenu<T> | undefined;
  /** Cuts a long label. Without it the label takes the lines that it needs. */
  readonly maxLines?: number | undefined;
}

export interface MenuSection<T> {
  readonly title?: string | undefined;
  readonly entries: readonly MenuEntry<T>[];
  readonly footer?: DrawInMenu<T> | undefined;
}
