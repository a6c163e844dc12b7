/** How the clock in the system tray is drawn. */
export interface TrayClockStyle {
  readonly fontSize: number;
  readonly fontWeight: string;
  readonly lineSpacing: number;
  readonly alignment: string;
  readonly showIconOnly: boolean;
  readonly iconMode: 'date' | 'logo';
  readonly titleFormat: string;
  /** ARGB; null follows the system. */
  readonly color: number | null;
}

export const initialTrayClockStyle: TrayClockStyle = {
  fontSize: 12,
  fontWeight: 'normal',
  lineSpacing: 1,
  alignment: 'center',
  showIconOnly: false,
  iconMode: 'date',
  titleFormat: 'HH:mm',
  color: null,
};

/** What is missing keeps its present value, except for the icon and the colour. */
export function readTrayClockStyle(
  json: Readonly<Record<string, unknown>>,
  present: TrayClockStyle,
): TrayClockStyle {
  const number = (value: unknown) => (typeof value === 'number' ? value : null);
  const text = (value: unknown) => (value == null ? null : String(value));
  return {
    fontSize: number(json.fontSize) ?? present.fontSize,
    fontWeight: text(json.fontWeight) ?? present.fontWeight,
    lineSpacing: number(json.lineSpacing) ?? present.lineSpacing,
    alignment: text(json.alignment) ?? present.alignment,
    showIconOnly: json.showIconOnly === true,
    iconMode: json.iconMode === 'date' ? 'date' : 'logo',
    titleFormat: text(json.titleFormat) || present.titleFormat,
    color: number(json.color),
  };
}
