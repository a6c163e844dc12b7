export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** The two parts of a window that a hinge or a half-opened fold runs through. */
export interface HingeSplit {
  /** Horizontal: the panes lie side by side. */
  readonly axis: 'horizontal' | 'vertical';
  readonly firstPane: Box;
  readonly secondPane: Box;
}

/**
 * Whether a window is that of a phone, or as small as one. Style sheets say `@media (width < 600px) or (height <
 * 480px)`.
 */
export function isCompactScreen(width: number, height: number): boolean {
  return width < 600 || height < 480;
}

/**
 * The panes of a window with a hinge. The browser reports more than one segment only where something parts the window.
 */
export function hingeSplitOf(segments: readonly Box[]): HingeSplit | null {
  const [firstPane, secondPane] = segments;
  if (!firstPane || !secondPane) return null;
  const axis = firstPane.right <= secondPane.left ? 'horizontal' : 'vertical';
  return { axis, firstPane, secondPane };
}

/** Whether the panes lie side by side, and both have room for a part of a page. */
export function isSideBySideSplit(split: HingeSplit | null): boolean {
  if (split?.axis !== 'horizontal') return false;
  return [split.firstPane, split.secondPane].every(({ left, right }) => right - left >= 300);
}

/** The pane on which a dialog opens: that of the control that was pressed for it. */
export function dialogPaneOf({ axis, firstPane, secondPane }: HingeSplit, control: Box): Box {
  const isOnSecond =
    axis === 'horizontal'
      ? control.left + control.right >= 2 * secondPane.left
      : control.top + control.bottom >= 2 * secondPane.top;
  return isOnSecond ? secondPane : firstPane;
}
