import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageBoxContext, useCompactScreen } from '../../ui_common/look/use_screen.tsx';

/** A phone that lies on its side has room for a list and what is open in it, but not for the groups too. */
export function useWideOnSide(): boolean {
  const isWide = useMediaQuery('(orientation: landscape) and (width >= 640px)', { noSsr: true });
  const box = useContext(PageBoxContext);
  return useCompactScreen() && (box ? box.width >= Math.max(640, box.height) : isWide);
}

/** Whether a page shows its list or what is open in it, not both. */
export function useSinglePane(): boolean {
  const isWideOnSide = useWideOnSide();
  return usePhoneLayout() && !isWideOnSide;
}
