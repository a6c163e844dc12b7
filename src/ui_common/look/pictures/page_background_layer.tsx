import { type ReactNode, useContext, useMemo } from 'react';
import { PaletteContext, usePalette } from '../app_theme_provider.tsx';
import { lookOverPicture } from './look_over_picture.ts';
import styles from './page_background_layer.module.css';
import { WindowPictureContext } from './window_picture.tsx';

interface PageBackgroundLayerProps {
  /** Whether the page lets the picture of the chosen theme through. */
  readonly enabled: boolean;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** Puts the picture of the chosen theme behind the pages in it. What opens over them lies outside and is opaque. */
export function PageBackgroundLayer({ enabled, className = '', children }: PageBackgroundLayerProps) {
  const appPalette = usePalette();
  const chosen = useContext(WindowPictureContext);
  const picture = enabled ? chosen : null;
  const look = useMemo(() => picture && lookOverPicture(picture, appPalette), [picture, appPalette]);
  return (
    <PaletteContext value={look?.palette ?? appPalette}>
      <div
        className={`${styles.layer} ${className}`}
        {...(look && { 'data-scheme': appPalette.brightness, style: look.variables })}
      >
        {look && <div className={styles.picture} />}
        {children}
      </div>
    </PaletteContext>
  );
}
