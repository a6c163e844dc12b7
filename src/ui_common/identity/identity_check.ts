import type { Services } from '../../app_state/services.ts';
import type { DeviceAuthenticator } from '../../platform/device_authenticator.ts';
import { accountPasswordKey, type IdentityProof, tellNoProof } from './identity_proof.ts';

interface IdentityCheckNeeds {
  readonly services: Services;
  readonly device: DeviceAuthenticator;
  /** Asks for the password of the account. Offers the device's own check as well, if one is given. */
  readonly showNotePasswordDialog: (title: string, device: DeviceAuthenticator | null) => Promise<boolean>;
}

/** Asks who is there: by the password of the account or, where there is none, by the device. */
export class IdentityCheck implements IdentityProof {
  private isAsking = false;

  constructor(private readonly needs: IdentityCheckNeeds) {}

  async canAuthenticate(): Promise<boolean> {
    return this.hasPassword || (await this.deviceSupportsLocalAuth());
  }

  async authenticateToOpenNote(reason: string, title: string): Promise<boolean> {
    // A second press can come before the device covers what was pressed.
    if (this.isAsking) return false;
    this.isAsking = true;
    try {
      return await this.ask(reason, title);
    } finally {
      this.isAsking = false;
    }
  }

  private async ask(reason: string, title: string): Promise<boolean> {
    const { services, device, showNotePasswordDialog } = this.needs;
    const isSupported = await this.deviceSupportsLocalAuth();
    if (this.hasPassword) return showNotePasswordDialog(title, isSupported ? device : null);
    if (isSupported) return authenticateWithDevice(device, reason);
    tellNoProof(services, '打开');
    return false;
  }

  private get hasPassword(): boolean {
    return this.needs.services.find(accountPasswordKey)?.isSet === true;
  }

  private async deviceSupportsLocalAuth(): Promise<boolean> {
    try {
      return await this.needs.device.isDeviceSupported();
    } catch (error) {
      console.error(`认证失败: ${error}`);
      return false;
    }
  }
}

/** Whether the device has recognised its user. False also when it could not ask. */
export async function authenticateWithDevice(device: DeviceAuthenticator, reason: string): Promise<boolean> {
  try {
    return await device.authenticate(reason);
  } catch (error) {
    console.error(`生物识别失败: ${error}`);
    return false;
  }
}
