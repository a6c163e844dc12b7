import { blend, cssColor, layOver, withOpacity } from '../color.ts';
import { type LookVariables, lookVariables } from '../look_variables.ts';
import type { AppPalette } from '../palette.ts';
import type { ImageTheme } from './image_themes.ts';

/** The picture of a theme in the form that suits the window. */
export interface WindowPicture {
  readonly theme: ImageTheme;
  readonly address: string;
  readonly isCompact: boolean;
}

interface LookOverPicture {
  readonly variables: LookVariables;
  /** The palette for colours that have to be computed. */
  readonly palette: AppPalette;
}

/** How much of the picture is covered by the colour of its theme. */
function veilOpacity({ theme, isCompact }: WindowPicture): number {
  const veil = isCompact ? theme.compactOverlayOpacity * 0.68 : theme.wideOverlayOpacity * 0.78;
  // The veil is a little denser, since many texts of a page have nothing else behind them.
  return veil + (1 - veil) * 0.35;
}

/** The picture under its veil, as it lies behind the window: any element that paints it shows the part behind itself. */
export function pictureGround(picture: WindowPicture): string {
  const { background } = picture.theme;
  const veil = cssColor(withOpacity(background, veilOpacity(picture)));
  return `linear-gradient(${veil} 0 0) fixed, url("${picture.address}") center / cover fixed ${cssColor(background)}`;
}

/**
 * The colours of pages over a picture. Pages have no ground of their own, and cards let the picture through. What must
 * hide something, such as a field or a bar of the calendar, lies on `overlay`, which stays opaque.
 */
export function lookOverPicture(picture: WindowPicture, palette: AppPalette): LookOverPicture {
  const { background, hardestSpot } = picture.theme;
  const [cardOpacity, tintOpacity] = picture.isCompact ? [0.74, 0.7] : [0.76, 0.72];
  const hardestGround = blend(hardestSpot, background, veilOpacity(picture));
  const card = withOpacity(palette.surface, cardOpacity);
  const onCards = { ...palette, surface: layOver(card, hardestGround) };
  return {
    palette: onCards,
    variables: {
      ...lookVariables(onCards, hardestGround),
      '--cv-overlay': cssColor(palette.surface),
      '--cv-background': 'transparent',
      '--cv-sheet': 'transparent',
      '--cv-solid-sheet': pictureGround(picture),
      '--cv-panel-side': 'transparent',
      '--cv-panel-page': 'transparent',
      '--cv-surface': cssColor(card),
      '--cv-under-tint': cssColor(card),
      '--cv-tint': cssColor(withOpacity(palette.tintedSurface, tintOpacity)),
      '--cv-accent-soft': cssColor(withOpacity(palette.accentContainer, tintOpacity)),
      '--cv-shadow': `0 0 0 0.8px ${cssColor(withOpacity(palette.border, 0.24))}`,
    },
  };
}
