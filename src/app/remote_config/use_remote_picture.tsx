import { useEffect, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { fetchPictureUrl } from '../../notes/editor/pictures/note_pictures.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';

/**
 * A picture of the service, as an address for the page. It comes through the host, since the page itself may load
 * nothing from elsewhere. Empty until it is there, null when there is none.
 */
export function useRemotePicture(address: string): string | null {
  const device = useService(deviceKey);
  const [found, setFound] = useState<{ readonly address: string; readonly picture: string | null }>();
  useEffect(() => {
    if (!address) return;
    let isWanted = true;
    const show = (picture: string | null) => isWanted && setFound({ address, picture });
    fetchPictureUrl(device, address).then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [device, address]);
  if (!address) return null;
  return found?.address === address ? found.picture : '';
}
