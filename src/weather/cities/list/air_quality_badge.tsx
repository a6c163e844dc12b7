import { PillBadge } from '../../../ui_common/cards/pill_badge.tsx';
import type { Color } from '../../../ui_common/look/color.ts';

/** The colour of each level. Any other text is grey. */
const airQualityColors: Readonly<Record<string, Color>> = {
  优: 0xff58c66b,
  良: 0xfff4cb1e,
  轻度污染: 0xfffa8c16,
  中度污染: 0xfff05252,
  重度污染: 0xffc026d3,
  严重污染: 0xff7c3aed,
};

/** How a weather service may say that it does not know. */
const missingTexts = ['', '--', '缺数据', '无数据', '暂无数据'];

export function AirQualityBadge({ level }: { readonly level: string }) {
  const text = level.trim();
  return missingTexts.includes(text) ? null : <PillBadge text={text} color={airQualityColors[text]} />;
}
