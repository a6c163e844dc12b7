import type { ReactNode } from 'react';
import { lookVariables } from './look_variables.ts';
import type { AppPalette } from './palette.ts';

interface PaletteScopeProps {
  readonly palette: AppPalette;
  readonly children: ReactNode;
}

/** Shows a part of the page in a palette of its own, such as the preview of a theme. */
export function PaletteScope({ palette, children }: PaletteScopeProps) {
  return (
    <div data-scheme={palette.brightness} style={{ ...lookVariables(palette), color: 'var(--cv-text)' }}>
      {children}
    </div>
  );
}
