import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageBoxContext, useCompactScreen } from '../../ui_common/look/use_screen.tsx';

/**
 * Whether the page is that of a phone on its side: there is room for a list and the open item, but not for the groups
 * too.
 */
export function useWideOnSide(): boolean {
  const isWide = useMediaQuery('(orientation: landscape) and (width >= 640px)', { noSsr: true });
  const box = useContext(PageBoxContext);
  return useCompactScreen() && (box ? box.width >= Math.max(640, box.height) : isWide);
}

/** Whether a page shows either its list or the open item, not both. */
export function useSinglePane(): boolean {
  const isWideOnSide = useWideOnSide();
  return usePhoneLayout() && !isWideOnSide;
}
