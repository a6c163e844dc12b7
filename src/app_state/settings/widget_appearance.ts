import { WidgetTheme } from '../enumerations.ts';

export interface WidgetAppearance {
  readonly theme: WidgetTheme;
  /** Of the background, 0 to 1. It is kept, but has no effect: nothing can shine through the window of a widget. */
  readonly opacity: number;
  /** Whether days of the neighbouring months are shown; when missing, as in the calendar. */
  readonly showOtherMonth?: boolean;
}

export function readWidgetAppearance(json: Readonly<Record<string, unknown>>): WidgetAppearance {
  const theme = WidgetTheme.read(json.theme) ?? 'system';
  return {
    theme,
    opacity: typeof json.opacity === 'number' ? json.opacity : theme === 'frost' ? 0.75 : 1,
    ...('showOtherMonth' in json && { showOtherMonth: json.showOtherMonth === true }),
  };
}
