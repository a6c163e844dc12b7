import type { ThemeOptions } from '@mui/material/styles';

/** Fingers need more room than a mouse pointer. */
const touchHeight = { '@media (pointer: coarse)': { minHeight: 44 } };

/** Contrast themes draw neither grounds nor shadows: there a border shows where something ends. */
const edge = { '@media (forced-colors: active)': { border: '1px solid' } };

const overlay = { backgroundColor: 'var(--cv-overlay)', boxShadow: 'var(--cv-shadow-high)', ...edge };

// Controls take the readable accent colour by themselves. Where no text depends on it, the chosen one is livelier.
const marked = { '--cv-palette-primary-main': 'var(--cv-accent)' };
const filled = {
  ...edge,
  '--cv-palette-primary-main': 'var(--cv-accent-fill)',
  '--cv-palette-primary-dark': 'var(--cv-accent-fill-hover)',
  '--cv-palette-primary-contrastText': 'var(--cv-on-accent-fill)',
};

const rail = { backgroundColor: 'color-mix(in srgb, var(--cv-text) 16%, transparent)', opacity: 1 };

/** What the theme changes in the looks of Material UI's controls. */
export const componentStyles: ThemeOptions['components'] = {
  MuiButtonBase: {
    defaultProps: { disableRipple: true },
    // The browser would give buttons a font of its own.
    styleOverrides: { root: { fontFamily: 'inherit' } },
  },
  MuiButton: {
    defaultProps: { disableElevation: true },
    styleOverrides: {
      root: {
        ...touchHeight,
        variants: [
          { props: { variant: 'contained', color: 'primary' }, style: filled },
          { props: { variant: 'outlined' }, style: { borderColor: 'var(--cv-border)' } },
        ],
      },
    },
  },
  MuiFab: {
    styleOverrides: {
      root: { boxShadow: 'var(--cv-shadow-high)' },
      primary: filled,
    },
  },
  MuiToggleButton: {
    styleOverrides: {
      root: {
        ...touchHeight,
        color: 'var(--cv-muted)',
        borderColor: 'var(--cv-border)',
        padding: '6px 12px',
        '&.Mui-selected, &.Mui-selected:hover': {
          backgroundColor: 'var(--cv-selected)',
          color: 'var(--cv-text)',
        },
      },
    },
  },

  MuiOutlinedInput: {
    styleOverrides: {
      root: {
        borderRadius: 'var(--cv-radius-small)',
        '& .MuiOutlinedInput-notchedOutline': { borderColor: 'var(--cv-border)' },
        '&:hover .MuiOutlinedInput-notchedOutline': { borderColor: 'var(--cv-muted)' },
        '&.Mui-focused .MuiOutlinedInput-notchedOutline': { borderColor: 'var(--cv-field-focus)' },
        '&.Mui-error .MuiOutlinedInput-notchedOutline': { borderColor: 'var(--cv-field-error)' },
        '&.Mui-error.Mui-focused .MuiOutlinedInput-notchedOutline': {
          borderColor: 'var(--cv-field-error-focus)',
        },
        variants: [{ props: { multiline: true }, style: { padding: '10px 12px' } }],
      },
      input: {
        padding: '10px 12px',
        height: '1.5em',
        variants: [
          { props: { multiline: true }, style: { padding: 0 } },
          { props: ({ ownerState }) => Boolean(ownerState.startAdornment), style: { paddingLeft: 0 } },
          { props: ({ ownerState }) => Boolean(ownerState.endAdornment), style: { paddingRight: 0 } },
        ],
      },
    },
  },
  MuiAutocomplete: {
    defaultProps: { slotProps: { chip: { size: 'small' } } },
    // Makes the field as high as the others.
    styleOverrides: { inputRoot: { '&.MuiOutlinedInput-root': { paddingBlock: 2 } } },
  },
  MuiInputLabel: {
    styleOverrides: {
      outlined: {
        '&:not(.Mui-error)': { color: 'var(--cv-field-label)' },
        transform: 'translate(12px, 10px)',
        // The middle of the raised label lies on the border, however large the text is.
        '&.MuiInputLabel-shrink': { transform: 'translate(12px, -37.5%) scale(0.75)' },
        '&.Mui-focused:not(.Mui-error)': { color: 'var(--cv-field-focus-text)' },
      },
    },
  },

  MuiCheckbox: {
    styleOverrides: { root: marked },
  },
  MuiRadio: {
    styleOverrides: { root: marked },
  },
  MuiSlider: {
    styleOverrides: { root: marked, rail },
  },
  MuiLinearProgress: {
    styleOverrides: { root: { ...marked, ...rail, borderRadius: 2 } },
  },
  MuiCircularProgress: {
    styleOverrides: { root: marked },
  },
  MuiSwitch: {
    styleOverrides: {
      root: { width: 34, height: 20, padding: 0, margin: '12px 11px', overflow: 'visible' },
      switchBase: {
        padding: 2,
        color: '#fff',
        '&:hover': { backgroundColor: 'transparent' },
        '&.Mui-checked': { transform: 'translateX(14px)' },
        '&.Mui-checked .MuiSwitch-input': { left: -14, '@media (pointer: coarse)': { left: -19 } },
        '&.Mui-checked, &.Mui-checked:hover': { color: '#fff', backgroundColor: 'transparent' },
        '&.Mui-checked + .MuiSwitch-track, &.Mui-checked.Mui-disabled + .MuiSwitch-track': {
          backgroundColor: 'var(--cv-accent)',
        },
        '&.Mui-disabled, &.Mui-disabled.Mui-checked': { color: 'rgb(255 255 255 / 0.82)' },
        // It can still be seen whether a disabled switch is on.
        '&.Mui-disabled + .MuiSwitch-track': { opacity: 0.45 },
      },
      // The input is as wide as the switch, wherever the knob is: else it would widen what it stands in.
      input: {
        left: 0,
        width: 34,
        '@media (pointer: coarse)': { top: -12, left: -5, width: 44, height: 44 },
      },
      thumb: { width: 16, height: 16, boxShadow: '0 1px 3px rgb(0 0 0 / 0.24)' },
      track: { borderRadius: 10, backgroundColor: 'color-mix(in srgb, var(--cv-text) 24%, transparent)' },
    },
  },

  MuiPaper: {
    defaultProps: { elevation: 0 },
    // Raised surfaces are told by their shadow, not by a lighter tone.
    styleOverrides: { root: { backgroundImage: 'none' } },
  },
  MuiChip: {
    styleOverrides: { root: { borderRadius: 'var(--cv-radius)' }, filled },
  },
  MuiBadge: {
    styleOverrides: { badge: filled },
  },
  MuiAvatar: {
    styleOverrides: {
      colorDefault: { backgroundColor: 'var(--cv-accent-soft)', color: 'var(--cv-on-accent-soft)' },
    },
  },
  MuiAlert: {
    styleOverrides: {
      standard: {
        color: 'var(--cv-text)',
        variants: (['success', 'info', 'warning', 'error'] as const).map(severity => ({
          props: { severity },
          style: {
            backgroundColor: `color-mix(in srgb, var(--cv-palette-${severity}-main) 12%, var(--cv-surface))`,
          },
        })),
      },
    },
  },
  MuiListItemButton: {
    styleOverrides: { root: touchHeight },
  },
  MuiMenuItem: {
    styleOverrides: {
      root: { padding: '7px 16px', fontSize: '0.875rem', ...touchHeight },
    },
  },
  MuiPopover: {
    styleOverrides: { paper: { ...overlay, borderRadius: 10 } },
  },
  MuiDialog: {
    styleOverrides: {
      // A dialog stays above the keyboard, so that what is typed can be seen.
      root: { top: 'var(--cv-moved-up)', bottom: 'var(--cv-keyboard)' },
      paper: { ...overlay, borderRadius: 'var(--cv-radius-large)' },
      // The content keeps clear of the lower edge by itself: what scrolls goes on below.
      paperFullScreen: {
        padding: 'var(--cv-safe-top) var(--cv-safe-right) 0 var(--cv-safe-left)',
        borderRadius: 0,
      },
    },
  },
  MuiDrawer: {
    styleOverrides: { paper: overlay },
  },
};
