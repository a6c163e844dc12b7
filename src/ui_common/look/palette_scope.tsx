import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { PaletteContext, usePalette } from './app_theme_provider.tsx';
import { lookVariables } from './look_variables.ts';
import type { AppPalette } from './palette.ts';

interface PaletteScopeProps {
  readonly palette: AppPalette;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

const scopes = new WeakMap<Element, AppPalette>();

/** Shows a part of the page in a palette of its own, such as the preview of a theme. */
export function PaletteScope({ palette, className, children }: PaletteScopeProps) {
  const look = useMemo(() => scopeLook(palette), [palette]);
  return (
    <PaletteContext value={palette}>
      <div {...look} className={className}>
        {children}
      </div>
    </PaletteContext>
  );
}

/** The palette for what is opened from a part of the page that has a palette of its own. Null elsewhere. */
export function usePaletteAround(opener: object): AppPalette | null {
  const appPalette = usePalette();
  const [palette, setPalette] = useState(() => paletteAround(opener));
  // biome-ignore lint/correctness/useExhaustiveDependencies: both schemes change together.
  useEffect(() => setPalette(paletteAround(opener)), [opener, appPalette]);
  return palette;
}

/** Properties that give an element, and all in it, a palette of its own. */
export function scopeLook(palette: AppPalette) {
  return {
    'data-scheme': palette.brightness,
    style: { ...lookVariables(palette), color: 'var(--cv-text)' },
    ref(element: Element | null) {
      if (element) scopes.set(element, palette);
    },
  };
}

function paletteAround(opener: object): AppPalette | null {
  for (let element = opener instanceof Element ? opener : null; element; element = element.parentElement) {
    const palette = scopes.get(element);
    if (palette) return palette;
  }
  return null;
}
