import type { MouseEvent } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';
import { useService } from '../state/services_context.tsx';

/** The click handler of links that lead out of the app: they open in the user's own browser. */
export function useOutsideLink(): (event: MouseEvent<HTMLAnchorElement>) => void {
  const { links } = useService(deviceKey);
  const toasts = useService(toastCenterKey);
  return event => {
    event.preventDefault();
    links
      .open(event.currentTarget.href)
      .catch(() => false)
      .then(opened => {
        if (!opened) toasts.showErrorToast('无法打开链接');
      });
  };
}
