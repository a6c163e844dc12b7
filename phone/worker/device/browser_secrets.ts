import { StartOnce } from '../../../src/base/async/start_once.ts';
import type { Secrets } from '../../../src/platform/secrets.ts';
import { type BrowserStore, resultOf } from '../browser_store.ts';

const method = 'AES-GCM';
/** The place of the key. No secret of the app has such a name. */
const keyName = '\0key';

interface Sealed {
  readonly nonce: Uint8Array<ArrayBuffer>;
  readonly content: ArrayBuffer;
}

/** Secrets that are encrypted with a key that the browser uses for this page, but gives to no script. */
export class BrowserSecrets implements Secrets {
  private readonly key = new StartOnce(() => this.openKey());

  constructor(private readonly store: BrowserStore) {}

  async read(name: string): Promise<string | null> {
    const sealed = await this.store.read('secrets', name);
    if (sealed === undefined) return null;
    try {
      if (!isSealed(sealed)) throw new TypeError('Not a secret');
      const content = await crypto.subtle.decrypt(
        methodFor(name, sealed.nonce),
        await this.key.run(),
        sealed.content,
      );
      return new TextDecoder().decode(content);
    } catch {
      console.error('[BrowserSecrets] a secret of another key, or a damaged one, is left out');
      return null;
    }
  }

  async write(name: string, value: string): Promise<void> {
    const nonce = crypto.getRandomValues(new Uint8Array(12));
    const text = new TextEncoder().encode(value);
    const content = await crypto.subtle.encrypt(methodFor(name, nonce), await this.key.run(), text);
    await this.store.write('secrets', { [name]: { nonce, content } satisfies Sealed });
  }

  remove(name: string): Promise<void> {
    return this.store.write('secrets', { [name]: undefined });
  }

  private async openKey(): Promise<CryptoKey> {
    const made = await crypto.subtle.generateKey({ name: method, length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    return this.store.change('secrets', async store => {
      const known: unknown = await resultOf(store.get(keyName));
      if (known instanceof CryptoKey) return known;
      store.put(made, keyName);
      return made;
    });
  }
}

/** The name is sealed in with the text, so that no secret passes for another one. */
function methodFor(name: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: method, iv, additionalData: new TextEncoder().encode(name) };
}

function isSealed(value: unknown): value is Sealed {
  return (
    typeof value === 'object' &&
    value !== null &&
    'nonce' in value &&
    value.nonce instanceof Uint8Array &&
    'content' in value &&
    value.content instanceof ArrayBuffer
  );
}
