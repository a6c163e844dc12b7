/**
 * Names the file formats and poster looks that a user can choose between, and the look a poster
 * has until something else is chosen; other code uses these names as keys for icons, colours and
 * text sizes.
 */
export type CourseExportFormat = 'image' | 'pdf' | 'xlsx' | 'csv';
export type CourseExportOrientation = 'landscape' | 'portrait';
export type CourseExportLayout = 'standard' | 'academic' | 'compact' | 'cards';
export type CourseExportFontSize = 'small' | 'standard' | 'large' | 'extraLarge';
export type CourseExportTheme = 'blue' | 'green' | 'warm' | 'violet' | 'coral' | 'indigo' | 'cyan' | 'rose';

/** What the poster looks like. */
export interface PosterOptions {
  readonly orientation: CourseExportOrientation;
  /**
   * Here `compact` also limits the row height, to 0.82 of the font size's own.
   */
  readonly layout: CourseExportLayout;
  readonly theme: CourseExportTheme;
  readonly fontSize: CourseExportFontSize;
  /** 1 Monday to 7 Sunday; never empty. */
  readonly weekdays: ReadonlySet<number>;
  readonly showTeacher: boolean;
  readonly showLocation: boolean;
  readonly showNotes: boolean;
  readonly showDates: boolean;
  readonly showCourseColors: boolean;
}

/**
 * Spreading this copies the reference to `weekdays`, so every poster with default days shares one
 * set, which must not be changed.
 */
export const defaultPosterOptions: PosterOptions = {
  orientation: 'landscape',
  layout: 'standard',
  theme: 'blue',
  fontSize: 'standard',
  weekdays: new Set([1, 2, 3, 4, 5, 6, 7]),
  showTeacher: true,
  showLocation: true,
  showNotes: true,
  showDates: false,
  showCourseColors: true,
};
