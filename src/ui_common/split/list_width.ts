interface WidthRange {
  readonly minWidth: number;
  readonly maxWidth: number;
}

/** How wide a list may be beside its details. */
export function listWidthRange(availableWidth: number, isCompact: boolean): WidthRange {
  const roomForDetail = Math.min(400, 0.6 * availableWidth);
  const maxWidth = Math.min(isCompact ? 800 : 0.34 * availableWidth, availableWidth - roomForDetail);
  return { minWidth: Math.min(200, maxWidth), maxWidth };
}
