import { type Color, cssColor, opaque } from '../look/color.ts';
import { type Hsv, hsvOf } from './hsv.ts';

/** The names of hues, each with the degree at which it ends. */
const hueNames: readonly (readonly [number, string])[] = [
  [10, '红'],
  [20, '橘红'],
  [42, '橙'],
  [50, '橙黄'],
  [68, '黄'],
  [100, '黄绿'],
  [160, '绿'],
  [182, '青绿'],
  [194, '青'],
  [199, '天蓝'],
  [228, '蓝'],
  [239, '靛蓝'],
  [245, '蓝'],
  [275, '蓝紫'],
  [315, '紫'],
  [350, '玫红'],
  [360, '红'],
];

/** The digits of a colour: "#F44336" */
export function colorDigits(color: Color): string {
  return cssColor(opaque(color)).toUpperCase();
}

/** The name of a colour, such as 浅绿色, for those who cannot see it. */
export function colorName(color: Color): string {
  const hsv = hsvOf(color);
  return `${hsv.saturation < 10 || hsv.value < 12 ? greyName(hsv) : hueName(hsv)}色`;
}

function greyName({ value }: Hsv): string {
  if (value < 12) return '黑';
  if (value > 96) return '白';
  if (value < 40) return '深灰';
  return value > 75 ? '浅灰' : '灰';
}

function hueName({ hue, saturation, value }: Hsv): string {
  const name = hueNames.find(([end]) => hue <= end)?.[1] ?? '';
  if (hue > 10 && hue <= 42 && value < 65) return '棕';
  if (value < 55 && saturation >= 35) return `深${name}`;
  if (saturation >= 40) return name;
  return value > 80 ? `浅${name}` : `灰${name}`;
}
