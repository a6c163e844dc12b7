/*
 * Draws a small calendar as an SVG from a palette, and over the picture of an image theme if one
 * is given. The shapes take their colours from the palette in both cases; the theme replaces just
 * the ground, and the strip at the left edge is then left out.
 */
import { blend, cssColor } from '../../ui_common/look/color.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';
import type { ImageTheme } from '../../ui_common/look/pictures/image_themes.ts';
import { themePicture } from '../../ui_common/look/pictures/theme_pictures.tsx';

interface AppMiniatureProps {
  readonly palette: AppPalette;
  /** The image theme whose picture lies behind the calendar. */
  readonly theme?: ImageTheme | null;
  readonly className?: string | undefined;
}

/**
 * Column 3 is the middle one and holds the larger, accented day. The dots sit 12 units apart from
 * 26 on, so the last column is at 26 + 12 * 6 = 98 of 112.
 */
const columns = [0, 1, 2, 3, 4, 5, 6];

/** The calendar in the colours of a palette, as small as a stamp. What has no room is cut off at its end. */
export function AppMiniature({ palette, theme, className }: AppMiniatureProps) {
  const ink = cssColor(blend(palette.surface, palette.onSurface, 0.3));
  const accent = cssColor(palette.accent);
  const soft = cssColor(blend(palette.surface, palette.accent, 0.28));
  // In a box of another shape the drawing stays at the top and loses its lower end or both sides.
  // The picture lies on the theme's background with an opacity of 1 - baseOpacity: a baseOpacity
  // of 0.6 leaves it 0.4.
  return (
    <svg
      aria-hidden
      viewBox="0 0 112 70"
      preserveAspectRatio="xMidYMin slice"
      className={className}
      style={{ background: cssColor(theme?.background ?? palette.surface) }}
    >
      {theme && (
        <image
          href={themePicture(theme.key, 'small')}
          width="112"
          height="70"
          preserveAspectRatio="xMidYMid slice"
          opacity={1 - theme.baseOpacity}
        />
      )}
      {!theme && <rect width="14" height="70" fill={cssColor(palette.background)} />}
      <rect x="4" y="6" width="6" height="6" rx="2" fill={accent} />
      <rect x="4" y="17" width="6" height="6" rx="2" fill={ink} />
      <rect x="4" y="28" width="6" height="6" rx="2" fill={ink} />
      <rect x="22" y="6" width="26" height="5" rx="2.5" fill={cssColor(palette.onSurface)} opacity="0.8" />
      {columns.map(column => (
        <g key={column} transform={`translate(${26 + 12 * column} 0)`}>
          <circle cy="18" r="2" fill={ink} />
          <circle cy="33" r={column === 3 ? 5 : 2} fill={column === 3 ? accent : ink} />
          <circle cy="48" r="2" fill={ink} />
          <circle cy="63" r="2" fill={ink} />
        </g>
      ))}
      <rect x="22" y="22" width="22" height="4" rx="2" fill={soft} />
      <rect x="70" y="22" width="32" height="4" rx="2" fill={accent} opacity="0.8" />
      <rect x="34" y="40" width="22" height="4" rx="2" fill={soft} />
    </svg>
  );
}
