/*
 * Keeps the fixed label, name hint, accent colour and category id for each kind of special day,
 * looked up by its type.
 */
import type { SpecialEventType } from '../../app_state/enumerations.ts';

/**
 * Forms work without 'none'; the lookups below still accept it.
 */
export type SpecialDayKind = Exclude<SpecialEventType, 'none'>;

interface KindTexts {
  readonly label: string;
  readonly nameHint: string;
  /** The colour as ARGB. */
  readonly color: number;
}

/**
 * The `Record` type makes a missing kind a compile error, so the lookups need no fallback.
 */
const kinds: Readonly<Record<SpecialEventType, KindTexts>> = {
  anniversary: { label: '纪念日', nameHint: '例：结婚、恋爱、毕业', color: 0xffef5350 },
  birthday: { label: '生日', nameHint: '例：妈妈、爸爸、老公、老婆', color: 0xffe91e63 },
  countdown: { label: '倒数日', nameHint: '例：毕业典礼', color: 0xff009688 },
  none: { label: '特殊日', nameHint: '例：毕业典礼', color: 0xff607d8b },
};

export function specialDayKindLabel(kind: SpecialEventType): string {
  return kinds[kind].label;
}

export function specialDayNameHint(kind: SpecialEventType): string {
  return kinds[kind].nameHint;
}

export function specialDayAccentColor(kind: SpecialEventType): number {
  return kinds[kind].color;
}

/**
 * For example, 'birthday' gives `default_category_birthday`.
 */
export function specialDayCategoryId(kind: SpecialEventType): string {
  return `default_category_${kind}`;
}
