import useMediaQuery from '@mui/material/useMediaQuery';

/** Whether fingers press here, for which targets are larger. Style sheets say `@media (pointer: coarse)`. */
export function useTouchScreen(): boolean {
  return useMediaQuery('(pointer: coarse)', { noSsr: true });
}
