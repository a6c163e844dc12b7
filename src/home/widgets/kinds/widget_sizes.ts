import type { WidgetSize } from './widget_content.ts';

interface SizeLook {
  readonly label: string;
  /** Width in pixels at the usual text size. A widget grows with its texts. */
  readonly width: number;
  /** The width divided by the height. */
  readonly aspectRatio: number;
}

export const widgetSizes: Readonly<Record<WidgetSize, SizeLook>> = {
  small: { label: '小号', width: 158, aspectRatio: 1 },
  medium: { label: '中号', width: 320, aspectRatio: 2.05 },
  large: { label: '大号', width: 320, aspectRatio: 1 },
  extraLarge: { label: '超大号', width: 320, aspectRatio: 0.54 },
};
