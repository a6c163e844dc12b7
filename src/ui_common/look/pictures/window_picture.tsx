import useMediaQuery from '@mui/material/useMediaQuery';
import { createContext, useMemo } from 'react';
import { useCompactScreen } from '../use_screen.tsx';
import { ImageTheme } from './image_themes.ts';
import type { WindowPicture } from './look_over_picture.ts';
import { type PictureForm, themePicture } from './theme_pictures.tsx';

/** The picture of the chosen theme. Null: no image theme is chosen. */
export const WindowPictureContext = createContext<WindowPicture | null>(null);

export function useWindowPicture(imageThemeKey: string): WindowPicture | null {
  const isCompact = useCompactScreen();
  const form = usePictureForm();
  return useMemo(() => {
    const theme = ImageTheme.byKey(imageThemeKey);
    return theme && { theme, isCompact, address: themePicture(theme.key, form) };
  }, [imageThemeKey, isCompact, form]);
}

/** The form of a picture that suits the window. */
export function usePictureForm(): PictureForm {
  return useMediaQuery('(orientation: portrait)', { noSsr: true }) ? 'portrait' : 'landscape';
}
