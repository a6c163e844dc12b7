import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext } from 'react';
import { isCompactScreen } from './screen_layout.ts';
import { PageBoxContext, useCompactScreen } from './use_screen.tsx';

/** The home page needs more room for its wide layout than other pages: the rail takes some. */
const leastWidth = 664;
const narrow = `(width < ${leastWidth}px)`;

export function usePhoneLayout(): boolean {
  const box = useContext(PageBoxContext);
  const isNarrow = useMediaQuery(narrow, { noSsr: true });
  return useCompactScreen() || (box ? box.width < leastWidth : isNarrow);
}

/** Tells the same as `usePhoneLayout`, for when nothing is drawn yet. */
export function isPhoneLayout(): boolean {
  return isCompactScreen(window.innerWidth, window.innerHeight) || matchMedia(narrow).matches;
}

/** Whether the page is wider than high. */
export function useLandscape(): boolean {
  const box = useContext(PageBoxContext);
  const isOnSide = useMediaQuery('(orientation: landscape)', { noSsr: true });
  return box ? box.width > box.height : isOnSide;
}

/** Whether a phone lies on its side, and so has no height to spare for a bar. */
export function usePhoneRail(): boolean {
  const isOnSide = useLandscape();
  return useCompactScreen() && isOnSide;
}
