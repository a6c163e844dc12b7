import { black, type Color } from '../look/color.ts';

/** The main shades of Material's colours. */
export const materialColors: readonly Color[] = [
  0xfff44336, 0xffe91e63, 0xffff5722, 0xffff9800, 0xffffc107, 0xffffeb3b, 0xff8bc34a, 0xff4caf50, 0xff009688,
  0xff00bcd4, 0xff03a9f4, 0xff2196f3, 0xff3f51b5, 0xff9c27b0, 0xff673ab7, 0xff795548, 0xff9e9e9e, 0xff607d8b,
];

/** The choice of colours for calendars, todo lists and courses. */
export const materialColorsAndBlack: readonly Color[] = [...materialColors, black];
