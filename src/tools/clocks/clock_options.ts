export type ClockKind = 'flipClock' | 'analogClock' | 'worldClock';
export type ClockSize = 'small' | 'medium' | 'large';

/** What a card remembers of its settings. A value of another kind than the one expected counts as missing. */
export type CardOptions = Readonly<Record<string, unknown>>;

/** The styles of each part of a clock. A card stores the index of the chosen one under the same key. */
export const clockStyles = {
  dial: ['简约', '经典', '中式', '罗盘'],
  hands: ['主题色', '红色', '金色', '单色'],
  flip: ['数字翻页', '卡片翻页'],
} as const;
export type ClockStyleKey = keyof typeof clockStyles;

/** What the user has chosen for a clock. */
export interface ClockLook extends Readonly<Record<ClockStyleKey, number>> {
  readonly showsSeconds: boolean;
  /** Whether the second hand turns without steps. */
  readonly isSmooth: boolean;
}

export function clockLookOf(options: CardOptions): ClockLook {
  return {
    showsSeconds: readBoolOption(options, 'seconds', true),
    isSmooth: readBoolOption(options, 'smooth', false),
    dial: readStyle(options, 'dial'),
    hands: readStyle(options, 'hands'),
    flip: readStyle(options, 'flip'),
  };
}

export function readIntOption(options: CardOptions, key: string): number {
  const value = options[key];
  return typeof value === 'number' && Number.isInteger(value) ? value : 0;
}

export function readBoolOption(options: CardOptions, key: string, ifMissing: boolean): boolean {
  const value = options[key];
  return typeof value === 'boolean' ? value : ifMissing;
}

function readStyle(options: CardOptions, key: ClockStyleKey): number {
  return Math.min(Math.max(readIntOption(options, key), 0), clockStyles[key].length - 1);
}
