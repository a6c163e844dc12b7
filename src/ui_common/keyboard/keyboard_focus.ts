/** Matches what has the focus where somebody works by keyboard, and not by the one on a phone's screen. */
export const keyboardFocus = ':root:not([data-tapped]) :focus-visible';
