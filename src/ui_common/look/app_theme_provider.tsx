import { CacheProvider } from '@emotion/react';
import { ThemeProvider } from '@mui/material/styles';
import useMediaQuery from '@mui/material/useMediaQuery';
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useInsertionEffect,
  useMemo,
  useState,
} from 'react';
import type { AppThemeMode } from '../../app_state/enumerations.ts';
import './baseline.css';
import { cssColor } from './color.ts';
import { selectedDarkPalette, selectedLightPalette } from './color_presets.ts';
import { addThemeVariables, controlStyles, shareControlStyles } from './control_styles.tsx';
import { rememberFirstPaint } from './first_paint.tsx';
import { lookVariables } from './look_variables.ts';
import type { AppPalette } from './palette.ts';
import { pictureGround } from './pictures/look_over_picture.ts';
import { useWindowPicture, WindowPictureContext } from './pictures/window_picture.tsx';
import { themeOf } from './theme.tsx';

export const PaletteContext = createContext<AppPalette | null>(null);

/** The palette on the screen, for colours that have to be computed. All others are style variables. */
export function usePalette(): AppPalette {
  const palette = useContext(PaletteContext);
  if (palette === null) throw new Error('No AppThemeProvider');
  return palette;
}

interface ChosenTheme {
  readonly imageThemeKey: string;
  readonly colorPresetKey: string;
  readonly themeMode: AppThemeMode;
}

interface AppThemeProviderProps extends ChosenTheme {
  /** The document of a small window, if not that of the app. */
  readonly page?: Document;
  readonly children: ReactNode;
}

/**
 * Puts the chosen colours on the page. A change only sets the variables of the page anew; what does not compute
 * colours itself is not drawn again.
 */
export function AppThemeProvider({ page = document, children, ...chosen }: AppThemeProviderProps) {
  const { imageThemeKey, colorPresetKey, themeMode } = usePaintedTheme(chosen);
  const deviceIsDark = useMediaQuery('(prefers-color-scheme: dark)', {
    noSsr: true,
    matchMedia: page.defaultView?.matchMedia,
  });
  const ownTheme = useMemo(() => themeOf(page), [page]);
  const light = selectedLightPalette(colorPresetKey);
  const dark = selectedDarkPalette(colorPresetKey);
  const palette = themeModeOf(themeMode, deviceIsDark) === 'dark' ? dark : light;
  const picture = useWindowPicture(imageThemeKey);
  const ground = picture
    ? pictureGround(picture)
    : `light-dark(${cssColor(light.background)}, ${cssColor(dark.background)})`;

  useInsertionEffect(() => (page === document ? addThemeVariables() : shareControlStyles(page)), [page]);
  // Paints before any control is measured, and before the first of them fades to its colour.
  useInsertionEffect(() => paintPage(page.documentElement, palette, ground), [page, palette, ground]);
  useEffect(() => rememberFirstPaint(themeMode, ground), [themeMode, ground]);

  return (
    <CacheProvider value={controlStyles}>
      <ThemeProvider
        theme={ownTheme}
        colorSchemeNode={null}
        storageManager={null}
        disableStyleSheetGeneration
      >
        <PaletteContext value={palette}>
          <WindowPictureContext value={picture}>{children}</WindowPictureContext>
        </PaletteContext>
      </ThemeProvider>
    </CacheProvider>
  );
}

/** The chosen theme, once its picture can be painted: until then the former one stays whole. */
function usePaintedTheme({ imageThemeKey, colorPresetKey, themeMode }: ChosenTheme): ChosenTheme {
  const chosen = useMemo(
    () => ({ imageThemeKey, colorPresetKey, themeMode }),
    [imageThemeKey, colorPresetKey, themeMode],
  );
  const [painted, setPainted] = useState(chosen);
  const address = useWindowPicture(imageThemeKey)?.address;
  useEffect(() => {
    let isChosen = true;
    const picture = new Image();
    picture.src = address ?? '';
    const paint = () => {
      if (isChosen) setPainted(chosen);
    };
    // When the picture cannot be read, the colours change alone.
    void picture.decode().then(paint, paint);
    return () => {
      isChosen = false;
    };
  }, [chosen, address]);
  return address ? painted : chosen;
}

function themeModeOf(mode: AppThemeMode, deviceIsDark: boolean): 'light' | 'dark' {
  if (mode === 'system') return deviceIsDark ? 'dark' : 'light';
  return mode;
}

function paintPage(page: HTMLElement, palette: AppPalette, ground: string): void {
  page.dataset.scheme = palette.brightness;
  // Replaces what the first paint has set.
  page.style.colorScheme = palette.brightness;
  page.style.background = ground;
  // Colours the bar that a phone has above the page.
  page.querySelector('meta[name=theme-color]')?.setAttribute('content', cssColor(palette.background));
  for (const [name, color] of Object.entries(lookVariables(palette))) page.style.setProperty(name, color);
}
