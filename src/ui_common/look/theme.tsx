import { createTheme, type Theme } from '@mui/material/styles';
import type {} from '@mui/material/themeCssVarsAugmentation';
import { componentStyles } from './component_styles.tsx';

const fontFamily = [
  '-apple-system',
  '"Segoe UI"',
  '"PingFang SC"',
  '"Microsoft YaHei UI"',
  '"Microsoft YaHei"',
  '"Noto Sans CJK SC"',
  '"Noto Sans SC"',
  '"Source Han Sans SC"',
  'sans-serif',
].join(', ');

const title = { fontSize: '1.125rem', fontWeight: 600, lineHeight: 1.4, letterSpacing: 0 };

/** Both schemes read the same variables; only what these hold differs. */
const scheme = {
  palette: {
    primary: { main: 'var(--cv-accent-text)', contrastText: 'var(--cv-on-inverse)' },
    secondary: { main: 'var(--cv-muted)', contrastText: 'var(--cv-on-inverse)' },
    error: { main: 'var(--cv-error)', contrastText: 'var(--cv-on-error)' },
    warning: { main: 'var(--cv-warning)', contrastText: 'var(--cv-on-inverse)' },
    info: { main: 'var(--cv-accent-text)', contrastText: 'var(--cv-on-inverse)' },
    success: { main: 'var(--cv-success)', contrastText: 'var(--cv-on-inverse)' },
    text: { primary: 'var(--cv-text)', secondary: 'var(--cv-muted)' },
    background: { default: 'var(--cv-background)', paper: 'var(--cv-surface)' },
    divider: 'var(--cv-divider)',
    action: {
      active: 'var(--cv-muted)',
      hover: 'var(--cv-hover)',
      selected: 'var(--cv-tint)',
    },
  },
};

/**
 * The theme of Material UI's controls. It is built once: a change of scheme or preset sets the variables of
 * `look_variables.ts` anew, and nothing is drawn again. Controls with texts of their own get Chinese ones where they
 * are used: Material UI's would ask for a number format, which costs each start 10 ms.
 */
export const theme = createTheme({
  cssVariables: {
    cssVarPrefix: 'cv',
    nativeColor: true,
    colorSchemeSelector: 'data-scheme',
    disableCssColorScheme: true,
  },
  colorSchemes: {
    // Material UI's hints are too faint on white.
    light: { ...scheme, opacity: { inputPlaceholder: 0.66 } },
    dark: scheme,
  },
  shape: { borderRadius: 8 },
  typography: {
    fontFamily,
    h1: title,
    h2: title,
    h3: title,
    h4: title,
    h5: title,
    h6: title,
    subtitle1: { fontSize: '1rem', fontWeight: 700, lineHeight: 1.5, letterSpacing: 0 },
    subtitle2: { fontSize: '0.875rem', fontWeight: 500, lineHeight: 1.4, letterSpacing: 0 },
    body1: { fontSize: '1rem', lineHeight: 1.5, letterSpacing: 0 },
    body2: { fontSize: '0.875rem', lineHeight: 1.5, letterSpacing: 0 },
    caption: { fontSize: '0.75rem', lineHeight: 1.5, letterSpacing: 0 },
    overline: {
      fontSize: '0.6875rem',
      fontWeight: 500,
      lineHeight: 1.5,
      letterSpacing: 0,
      textTransform: 'none',
    },
    button: {
      fontSize: '0.875rem',
      fontWeight: 500,
      lineHeight: 1.5,
      letterSpacing: 0,
      textTransform: 'none',
    },
  },
  motion: { reducedMotion: 'system' },
  focusVisible: { outlineColor: 'var(--cv-no-ring, var(--cv-palette-primary-main))' },
  components: componentStyles,
});

/**
 * The theme for a document. In a small window, whatever opens over the page belongs to that page, and media queries are
 * about that window.
 */
export function themeOf({ body, defaultView }: Document): Theme {
  if (!defaultView || defaultView === window) return theme;
  const { matchMedia } = defaultView;
  const container = { defaultProps: { container: body } };
  return {
    ...theme,
    components: {
      ...theme.components,
      ...{ MuiModal: container, MuiPopover: container },
      MuiUseMediaQuery: { defaultProps: { matchMedia } },
    },
  };
}
