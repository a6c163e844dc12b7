import { black, blend, type Color, cssColor, white, withOpacity } from './color.ts';
import { contrastingColor, shadeUntilContrast } from './contrast.ts';
import type { AppPalette } from './palette.ts';
import { panelCardColorOnPage, panelPageColor, panelSideColor } from './panel_colors.ts';

export type LookVariables = Record<`--cv-${string}`, string>;

/**
 * The colours of a palette as style variables. Every view takes its colours from here, so that a change of theme
 * repaints without drawing anything again. `baseline.css` adds the lengths and shadows, Material UI its text styles
 * (`font: var(--cv-font-body2)`). `behind`: what shows behind the texts of a page, if not its surfaces alone.
 */
export function lookVariables(palette: AppPalette, behind?: Color): LookVariables {
  const light = palette.brightness === 'light';
  const card = contrastingColor(palette);
  const readable = (color: Color) => shadeUntilContrast(color, behind ?? card);
  // Quiet texts also lie on tints. In the dark scheme these are no harder to read on than a card.
  const muted = shadeUntilContrast(palette.mutedText, behind ?? (light ? palette.tintedSurface : card));
  const marked = (color: Color) => (behind === undefined ? color : readable(color));
  const accentFill = shadeUntilContrast(palette.accent, palette.onAccent);
  const fieldFocus = light ? 0xff2196f3 : palette.accent;

  const colors = {
    // The page, what lies on it (bars, sheets, the calendar), and cards on that.
    background: palette.background,
    surface: palette.surface,
    card,
    // A page that is all one surface, such as the calendar; solid where it hides what scrolls below it.
    sheet: palette.surface,
    'solid-sheet': palette.surface,
    // Quiet areas such as chips and the track of a segmented control.
    tint: palette.tintedSurface,
    // What lies below tints that are laid over the page and have texts of their own.
    'under-tint': 0,
    // Laid over whatever is there.
    hover: withOpacity(palette.onSurface, 0.06),
    selected: withOpacity(palette.accent, 0.16),
    // Menus and dialogs. Stays opaque where a page picture shines through the surfaces.
    overlay: palette.surface,
    'panel-side': panelSideColor(palette),
    'panel-page': panelPageColor(palette),
    'panel-card': panelCardColorOnPage(palette),

    text: palette.onSurface,
    muted,
    border: palette.border,
    divider: palette.divider,

    // The chosen colour itself, for dots, lines and bars; for areas with text on them; for text and icons.
    accent: palette.accent,
    'accent-fill': accentFill,
    // Under the pointer, the area moves away from the colour of the text on it.
    'accent-fill-hover': blend(accentFill, palette.onAccent === white ? black : white, 0.12),
    'on-accent-fill': palette.onAccent,
    'accent-text': readable(palette.accent),
    'accent-soft': palette.accentContainer,
    'on-accent-soft': palette.onAccentContainer,

    error: readable(palette.error),
    'on-error': palette.onError,
    warning: readable(light ? 0xffd97706 : 0xfffbbf24),
    success: readable(light ? 0xff16a34a : 0xff4ade80),

    // In all calendars: the number of a day off, and the marks 休 and 班 with their grounds.
    'rest-day': marked(light ? 0xffdb302d : 0xffff8a80),
    off: marked(light ? 0xff1565c0 : 0xff7db7ff),
    'off-ground': light ? 0xffdfedfe : 0xff1f3654,
    work: marked(light ? 0xffc62828 : 0xffff8f8f),
    'work-ground': light ? 0xfffbe4e4 : 0xff3b2d3a,

    // Short messages and hints, which stand out by turning light and dark round.
    inverse: palette.onSurface,
    'on-inverse': palette.surface,
    'inverse-accent': shadeUntilContrast(palette.accent, palette.onSurface),

    // Text fields keep one blue in all light themes.
    'field-label': light ? muted : withOpacity(palette.onSurface, 0.7),
    'field-focus': fieldFocus,
    'field-focus-text': shadeUntilContrast(fieldFocus, palette.surface),
    'field-error': light ? 0xfff44336 : palette.error,
    'field-error-focus': light ? 0xffff5252 : withOpacity(palette.error, 0.8),
  };
  return Object.fromEntries(Object.entries(colors).map(([name, color]) => [`--cv-${name}`, cssColor(color)]));
}
