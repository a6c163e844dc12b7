import useMediaQuery from '@mui/material/useMediaQuery';
import { useCompactScreen } from './use_screen.tsx';

/** The home page needs more room for its wide layout than other pages: the rail takes some. */
export function usePhoneLayout(): boolean {
  const isNarrow = useMediaQuery('(width < 664px)', { noSsr: true });
  return useCompactScreen() || isNarrow;
}

/** A phone that lies on its side has no height to spare for a bar. */
export function usePhoneRail(): boolean {
  const isOnSide = useMediaQuery('(orientation: landscape)', { noSsr: true });
  return useCompactScreen() && isOnSide;
}
