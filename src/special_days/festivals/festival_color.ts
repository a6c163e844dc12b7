/*
 * Keeps one colour each for festivals, solar terms and days off.
 */
import type { Color } from '../../ui_common/look/color.ts';

export const festivalColor: Color = 0xffe06b7a;
export const solarTermColor: Color = 0xff4caf50;
export const daysOffColor: Color = 0xffe88c2a;
