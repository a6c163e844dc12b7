/** How an item is drawn; 0 where nothing was chosen. */
export interface TrackerLook {
  readonly iconCodePoint: number;
  readonly colorValue: number;
}

/** Of new items. No icon is known for it, so it shows the chart. */
export const defaultIconCodePoint = 0xe865;
