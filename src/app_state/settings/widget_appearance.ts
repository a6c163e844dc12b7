import { WidgetTheme } from '../enumerations.ts';

export interface WidgetAppearance {
  readonly theme: WidgetTheme;
  /** Of the background, 0 to 1. Kept as it was chosen: nothing can shine through the window of a widget. */
  readonly opacity: number;
  /** Days of the neighbouring months; as in the calendar while it is not set. */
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
