import { ViewState } from '../state/view_state.ts';

export interface WidthSplitterProps {
  readonly label: string;
  readonly width: number;
  readonly minWidth: number;
  readonly maxWidth: number;
  readonly defaultWidth: number;
  readonly onWidthChange: (width: number) => void;
  /**
   * Called with true when a drag begins, and with false when it ends and after every single step: the moment to store
   * the width.
   */
  readonly onResizing?: ((active: boolean) => void) | undefined;
}

export const widthStep = 20;

export class WidthSplitterState extends ViewState<WidthSplitterProps> {
  isDragging = false;
  private pressed: { readonly x: number; readonly width: number } | null = null;

  override stop(): void {
    this.release();
  }

  press(x: number): void {
    this.pressed = { x, width: this.props.width };
  }

  /** A press becomes a drag with its first movement, so that a double click is none. */
  move(x: number): void {
    if (!this.pressed || (x === this.pressed.x && !this.isDragging)) return;
    if (!this.isDragging) {
      this.update(() => {
        this.isDragging = true;
      });
      this.props.onResizing?.(true);
    }
    this.request(this.pressed.width + x - this.pressed.x);
  }

  release(): void {
    this.pressed = null;
    if (!this.isDragging) return;
    this.update(() => {
      this.isDragging = false;
    });
    this.props.onResizing?.(false);
  }

  step(by: number): void {
    this.request(this.props.width + by);
  }

  restoreDefault(): void {
    this.request(this.props.defaultWidth);
  }

  private request(width: number): void {
    const { minWidth, maxWidth, onWidthChange, onResizing } = this.props;
    onWidthChange(Math.min(Math.max(width, minWidth), maxWidth));
    if (!this.isDragging) onResizing?.(false);
  }
}
