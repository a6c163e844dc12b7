import type { CalendarEventColorMode } from '../../app_state/enumerations.ts';
import {
  black,
  blend,
  type Color,
  channelsOf,
  contrastOn,
  cssColor,
  layOver,
  white,
  withOpacity,
} from '../../ui_common/look/color.ts';
import { shadeUntilContrast } from '../../ui_common/look/contrast.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';

/** The colours of a bar, as style sheets take them. Null where the bar has none of its own. */
export interface BarColours {
  readonly fill: string | null;
  /** The fill for what hides the lines below it, as `background`. Grey where there is none. */
  readonly ground: string;
  /** The fill under the pointer. */
  readonly tint: string;
  /** The colour of text and icons. */
  readonly content: string | null;
}

export interface BarStyle {
  readonly mode: CalendarEventColorMode;
  readonly palette: AppPalette;
  /** Whether the bar has a body of its own, as that of an item which lasts all day or for days. */
  readonly filled: boolean;
  readonly emphasised: boolean;
}

const greyTint = withOpacity(0xff9e9e9e, 0.24);

/** Colours that were worked out already: a month asks some hundred times for a handful. */
const known = new WeakMap<AppPalette, Map<string, BarColours>>();

/** The colours of a bar whose item has this colour. */
export function barColours(color: Color | null, style: BarStyle): BarColours {
  const { palette, mode, filled, emphasised } = style;
  const ofPalette = known.get(palette) ?? new Map<string, BarColours>();
  known.set(palette, ofPalette);
  const key = `${color} ${mode} ${filled} ${emphasised}`;
  const colours = ofPalette.get(key) ?? workOut(color, style);
  ofPalette.set(key, colours);
  return colours;
}

function workOut(color: Color | null, { mode, palette, filled, emphasised }: BarStyle): BarColours {
  if (color === null || color >>> 24 === 0) {
    return coloursOf(null, greyTint, emphasised ? palette.onSurface : null);
  }
  const isLight = palette.brightness === 'light';
  if (mode === 'solid') {
    if (!filled) return coloursOf(null, greyTint, null);
    return coloursOf(color, blend(color, isLight ? black : white, 0.1), contrastOn(color));
  }
  if (!filled && !emphasised) return coloursOf(withOpacity(color, 0.12), greyTint, null);

  const [fillOpacity, tintOpacity] = emphasised
    ? [isLight ? 0.12 : 0.18, 0.27]
    : [isLight ? 0.2 : 0.25, isLight ? 0.33 : 0.38];
  const fill = withOpacity(color, fillOpacity);
  const own = isGrey(color) ? palette.onSurface : color;
  const content = isLight
    ? shadeUntilContrast(own, layOver(fill, palette.surface))
    : withOpacity(white, 0.92);
  return coloursOf(fill, withOpacity(color, tintOpacity), content);
}

/** Whether a colour is grey, on which grey text would look switched off. */
function isGrey(color: Color): boolean {
  const [, ...hues] = channelsOf(color);
  return Math.max(...hues) - Math.min(...hues) < 16;
}

function coloursOf(fill: Color | null, tint: Color, content: Color | null): BarColours {
  const css = (color: Color | null) => (color === null ? null : cssColor(color));
  const ground = `linear-gradient(${cssColor(fill ?? withOpacity(tint, 0.12))} 0 0), var(--cv-overlay)`;
  return { fill: css(fill), ground, tint: cssColor(tint), content: css(content) };
}
