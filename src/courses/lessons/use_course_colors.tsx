import type { CSSProperties } from 'react';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { type Color, cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { blendUntilContrast } from '../../ui_common/look/contrast.ts';

/**
 * The colour of a course as style variables: `--course` for marks, `--course-ground` for what is tinted with it, and
 * `--course-text` and `--course-muted` for text that can be read there.
 */
export function useCourseColors(color: Color, opacity: number): CSSProperties {
  const palette = usePalette();
  const ground = layOver(withOpacity(color, opacity), palette.surface);
  return {
    '--course': cssColor(color),
    '--course-ground': `color-mix(in srgb, ${cssColor(color)} ${100 * opacity}%, var(--cv-overlay))`,
    '--course-text': cssColor(blendUntilContrast(palette, color, ground)),
    '--course-muted': cssColor(blendUntilContrast(palette, palette.mutedText, ground)),
  } as CSSProperties;
}
