/** Something that two fingers make higher or lower. Heights are pixels. */
export interface Zoomed {
  readonly height: number;
  limit(height: number): number;
  /** Changes the height. What lies `y` pixels below the upper edge of the view should stay there. */
  zoomTo(height: number, y: number): void;
}

/** Two fingers, so many pixels apart. */
export class Pinch {
  private isActive = false;
  private height: number;

  constructor(
    private distance: number,
    private readonly zoomed: Pick<Zoomed, 'height' | 'limit'>,
  ) {
    this.height = zoomed.height;
  }

  /**
   * The height when the fingers are `distance` pixels apart. Null while they only tremble, or lie too close together to
   * tell.
   */
  spread(distance: number): number | null {
    if (this.distance <= 10 || distance <= 10) return null;
    const scale = distance / this.distance;
    if (!this.isActive && Math.abs(scale - 1) < 0.05) return null;
    if (this.isActive) this.height = this.zoomed.limit(this.height * scale);
    // What the fingers needed to be noticed does not count.
    this.isActive = true;
    this.distance = distance;
    return this.height;
  }
}
