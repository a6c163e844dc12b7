import useMediaQuery from '@mui/material/useMediaQuery';

/** Where fingers press, targets are larger. Style sheets say `@media (pointer: coarse)`. */
export function useTouchScreen(): boolean {
  return useMediaQuery('(pointer: coarse)', { noSsr: true });
}
