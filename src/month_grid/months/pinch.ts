const leastMonthHeight = 280;
const mostMonthHeight = 1280;

export function limitMonthHeight(height: number): number {
  return Math.min(Math.max(height, leastMonthHeight), mostMonthHeight);
}

/** Two fingers that make the months higher or lower. Distances and heights are pixels. */
export class Pinch {
  private isActive = false;

  constructor(
    private distance: number,
    private monthHeight: number,
  ) {}

  /** How high a month becomes. Null while the fingers only tremble, or lie too close together to tell. */
  spread(distance: number): number | null {
    if (this.distance <= 10 || distance <= 10) return null;
    const scale = distance / this.distance;
    if (!this.isActive && Math.abs(scale - 1) < 0.05) return null;
    if (this.isActive) this.monthHeight = limitMonthHeight(this.monthHeight * scale);
    // What the fingers needed to be noticed does not count.
    this.isActive = true;
    this.distance = distance;
    return this.monthHeight;
  }
}
