/*
 * Shows the password dialog in the gallery, once without and once with the device's own check.
 * Sample draws nothing itself: after mounting it opens the dialog through the presenter of the
 * surrounding services.
 */
import { useContext, useEffect } from 'react';
import { Services } from '../../app_state/services.ts';
import type { DeviceAuthenticator } from '../../platform/device_authenticator.ts';
import { presenterKey } from '../dialogs/presenter.ts';
import type { RegisteredScreen } from '../gallery/registered_screen.ts';
import { ServicesContext } from '../state/services_context.tsx';
import { type AccountPassword, accountPasswordKey } from './identity_proof.ts';
import { showNotePasswordDialog } from './password_dialog.tsx';

/**
 * Both answers are no, so neither a password nor the device can close the dialog as proved.
 */
const account: AccountPassword = { isSet: true, verifyAccountPassword: async () => false };
const device: DeviceAuthenticator = { isDeviceSupported: async () => true, authenticate: async () => false };

function Sample({ asks }: { readonly asks: DeviceAuthenticator | null }) {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const presenter = services.get(presenterKey);
    // A separate set of services puts the sample account in place while the dialog still appears
    // through the gallery's own presenter.
    const own = new Services().provide(presenterKey, presenter).provide(accountPasswordKey, account);
    void showNotePasswordDialog(own, '解锁便签', asks);
  }, [services, asks]);
  return null;
}

export const screen: RegisteredScreen = {
  title: '密码验证',
  views: {
    密码: () => <Sample asks={null} />,
    密码或生物识别: () => <Sample asks={device} />,
  },
};
