import type { ReactNode } from 'react';
import { usePalette } from '../../../ui_common/look/app_theme_provider.tsx';
import { PaletteScope } from '../../../ui_common/look/palette_scope.tsx';
import styles from './cycle_colors.module.css';
import { cycleTheme } from './cycle_theme.ts';

interface CycleColorsProps {
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** Gives a page about periods its colours. The dialogs that are opened there have them by themselves. */
export function CycleColors({ className = '', children }: CycleColorsProps) {
  const { brightness } = usePalette();
  return (
    <PaletteScope palette={cycleTheme[brightness]} className={`${styles.colors} ${className}`}>
      {children}
    </PaletteScope>
  );
}
