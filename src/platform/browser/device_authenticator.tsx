import type { DeviceAuthenticator } from '../device_authenticator.ts';
import type { Preferences } from '../preferences.ts';

/** On the desktop, the page has another name at each start, below this one. */
const id = location.hostname.replace(/^.*\.(?=calendar\.localhost$)/, '');
const relyingParty = { id, name: 'Corvel日历' };
/** Credentials belong to names only. */
const hasName = !/^[\d.]+$|^\[/.test(id);
const preference = 'device_credential';
const algorithms = [-7, -257];
/** The browser does not tell a refusal from a credential that was removed from the device. */
const refusalsUntilNew = 2;
const userVerified = 0b100;

/** Browsers verify the user of a credential, so there is one that serves nothing else. */
export class BrowserDeviceAuthenticator implements DeviceAuthenticator {
  private refusals = 0;

  constructor(private readonly preferences: Preferences) {}

  async isDeviceSupported(): Promise<boolean> {
    return (
      hasName &&
      'PublicKeyCredential' in window &&
      (await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable())
    );
  }

  async authenticate(): Promise<boolean> {
    const known = this.preferences.getString(preference);
    try {
      const isVerified =
        known === null || this.refusals >= refusalsUntilNew
          ? await this.verifyWithNew()
          : await verifyWith(known);
      if (isVerified) this.refusals = 0;
      return isVerified;
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'NotAllowedError')) throw error;
      this.refusals += 1;
      return false;
    }
  }

  /** To create one, the user is verified, too. */
  private async verifyWithNew(): Promise<boolean> {
    const credential = await navigator.credentials.create({
      publicKey: {
        rp: relyingParty,
        user: { id: randomBytes(), name: relyingParty.name, displayName: '加锁的内容' },
        challenge: randomBytes(),
        pubKeyCredParams: algorithms.map(alg => ({ type: 'public-key', alg })),
        authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
      },
    });
    if (!(credential instanceof PublicKeyCredential)) return false;
    const { response, rawId } = credential;
    if (!(response instanceof AuthenticatorAttestationResponse)) return false;
    await this.preferences.write({ [preference]: btoa(String.fromCharCode(...new Uint8Array(rawId))) });
    return wasVerified(response.getAuthenticatorData());
  }
}

async function verifyWith(known: string): Promise<boolean> {
  const id = Uint8Array.from(atob(known), character => character.charCodeAt(0));
  const credential = await navigator.credentials.get({
    publicKey: {
      rpId: relyingParty.id,
      challenge: randomBytes(),
      allowCredentials: [{ type: 'public-key', id, transports: ['internal'] }],
      userVerification: 'required',
    },
  });
  return (
    credential instanceof PublicKeyCredential &&
    credential.response instanceof AuthenticatorAssertionResponse &&
    wasVerified(credential.response.authenticatorData)
  );
}

/** The flags stand behind the hash of the relying party's name. */
function wasVerified(authenticatorData: ArrayBuffer): boolean {
  return ((new Uint8Array(authenticatorData)[32] ?? 0) & userVerified) !== 0;
}

function randomBytes(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(32));
}
