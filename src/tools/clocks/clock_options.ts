export type ClockKind = 'flipClock' | 'analogClock' | 'worldClock';
export type ClockSize = 'small' | 'medium' | 'large';

/** What a card remembers of its settings. A value of another kind than the one expected counts as missing. */
export type CardOptions = Readonly<Record<string, unknown>>;

export const dialStyles = ['简约', '经典', '中式', '罗盘'] as const;
export const handStyles = ['主题色', '红色', '金色', '单色'] as const;
export const flipStyles = ['数字翻页', '卡片翻页'] as const;

/** What the user has chosen for a clock. */
export interface ClockLook {
  readonly showsSeconds: boolean;
  /** The second hand turns without steps. */
  readonly isSmooth: boolean;
  /** The place of each style in its list. */
  readonly dial: number;
  readonly hands: number;
  readonly flip: number;
}

export function clockLookOf(options: CardOptions): ClockLook {
  return {
    showsSeconds: readBoolOption(options, 'seconds', true),
    isSmooth: readBoolOption(options, 'smooth', false),
    dial: readChoice(options, 'dial', dialStyles),
    hands: readChoice(options, 'hands', handStyles),
    flip: readIntOption(options, 'flip') === 1 ? 1 : 0,
  };
}

export function readIntOption(options: CardOptions, key: string): number {
  const value = options[key];
  return typeof value === 'number' && Number.isInteger(value) ? value : 0;
}

function readBoolOption(options: CardOptions, key: string, ifMissing: boolean): boolean {
  const value = options[key];
  return typeof value === 'boolean' ? value : ifMissing;
}

function readChoice(options: CardOptions, key: string, choices: readonly string[]): number {
  return Math.min(Math.max(readIntOption(options, key), 0), choices.length - 1);
}
