/** Icon and colour of an item; 0 where nothing was chosen. */
export interface TrackerLook {
  readonly iconCodePoint: number;
  readonly colorValue: number;
}

/** The icon of new items. No glyph is known for it, so it shows the chart. */
export const defaultIconCodePoint = 0xe865;
