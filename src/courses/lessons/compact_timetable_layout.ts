/** Whether the timetable is drawn as on a phone, also on a tablet held upright. */
export function isCompactTimetableLayout({
  width,
  height,
}: {
  readonly width: number;
  readonly height: number;
}): boolean {
  return Math.min(width, height) < 600 || width < 760;
}
