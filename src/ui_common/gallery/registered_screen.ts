/**
 * A screen shows itself in the gallery by exporting `screen` from a file named `*.screen.tsx` beside it: one view
 * for each case worth looking at, such as filled, empty and with a long title.
 */
export interface RegisteredScreen {
  readonly title: string;
  readonly views: Readonly<Record<string, () => unknown>>;
}
