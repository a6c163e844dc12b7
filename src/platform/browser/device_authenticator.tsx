import type { DeviceAuthenticator } from '../device_authenticator.ts';
import type { Preferences } from '../preferences.ts';

/**
 * The name for which credentials are made. On the desktop each start gives the page another name, but always one below
 * this.
 */
const id = location.hostname.replace(/^.*\.(?=calendar\.localhost$)/, '');
const relyingParty = { id, name: 'Corvel日历' };
/** Browsers make credentials for names, not for numeric addresses. */
const hasName = !/^[\d.]+$|^\[/.test(id);
const preference = 'device_credential';
const algorithms = [-7, -257];
/**
 * After so many refusals a new credential is made: the browser does not tell a refusal from a credential that was
 * removed from the device.
 */
const refusalsUntilNew = 2;
const userVerified = 0b100;

/** Verifies the user by a credential that serves nothing else, since browsers have no other way to do it. */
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

  /** Creates a credential, for which the browser verifies the user as well. */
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

/** Reads the flag that the user was verified. It stands behind the hash of the relying party's name. */
function wasVerified(authenticatorData: ArrayBuffer): boolean {
  return ((new Uint8Array(authenticatorData)[32] ?? 0) & userVerified) !== 0;
}

function randomBytes(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(32));
}
