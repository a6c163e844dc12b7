import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { StartOnce } from '../../src/base/async/start_once.ts';
import type { Preferences } from '../../src/platform/preferences.ts';
import type { Secrets } from '../../src/platform/secrets.ts';
import { errorCode, readFileIfAny } from './disk.ts';

const method = 'aes-256-gcm';
const keyLength = 32;
const nonceLength = 12;
const tagLength = 16;

/**
 * Secrets in a store of their own, encrypted with a key that lies elsewhere: a copy of the data folder gives
 * nothing away.
 */
export class EncryptedSecrets implements Secrets {
  private readonly key: StartOnce<Uint8Array>;

  constructor(
    private readonly store: Preferences,
    keyFile: string,
  ) {
    this.key = new StartOnce(() => openKey(keyFile));
  }

  async read(name: string): Promise<string | null> {
    const sealed = this.store.getString(name);
    if (sealed === null) return null;
    try {
      return unseal(Buffer.from(sealed, 'base64'), name, await this.key.run());
    } catch (error) {
      // All other secrets are there all the same.
      console.error('[EncryptedSecrets] a secret that cannot be read is left out:', String(error));
      return null;
    }
  }

  async write(name: string, value: string): Promise<void> {
    const sealed = seal(value, name, await this.key.run());
    await this.store.write({ [name]: sealed.toString('base64') });
  }

  remove(name: string): Promise<void> {
    return this.store.write({ [name]: null });
  }
}

/** The place of the key: among the user's own settings, beside any data folder and never in one. */
export function defaultKeyFile(): string {
  const { LOCALAPPDATA, XDG_CONFIG_HOME } = process.env;
  const places: Partial<Record<NodeJS.Platform, string>> = {
    win32: LOCALAPPDATA || join(homedir(), 'AppData', 'Local'),
    darwin: join(homedir(), 'Library', 'Application Support'),
  };
  return join(
    places[process.platform] ?? (XDG_CONFIG_HOME || join(homedir(), '.config')),
    'corvel-calendar.key',
  );
}

/** Encrypts a value together with its name, so that no secret passes for another one. */
function seal(value: string, name: string, key: Uint8Array): Buffer {
  const nonce = randomBytes(nonceLength);
  const cipher = createCipheriv(method, key, nonce).setAAD(Buffer.from(name));
  const text = Buffer.concat([cipher.update(value, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), text]);
}

function unseal(sealed: Buffer, name: string, key: Uint8Array): string {
  const nonce = sealed.subarray(0, nonceLength);
  const tag = sealed.subarray(nonceLength, nonceLength + tagLength);
  const decipher = createDecipheriv(method, key, nonce, { authTagLength: tagLength });
  decipher.setAAD(Buffer.from(name)).setAuthTag(tag);
  const text = decipher.update(sealed.subarray(nonceLength + tagLength));
  return Buffer.concat([text, decipher.final()]).toString('utf8');
}

/** The key, which is made at the first use and readable by this user alone. */
async function openKey(path: string): Promise<Uint8Array> {
  const stored = await readFileIfAny(path);
  if (stored?.length === keyLength) return stored;
  if (stored) {
    console.error('[EncryptedSecrets] damaged key, older secrets are lost');
    await rename(path, `${path}.damaged`);
  }
  const key = randomBytes(keyLength);
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  try {
    await writeFile(path, key, { flag: 'wx', mode: 0o600, flush: true });
    return key;
  } catch (error) {
    // Another start of the app was a moment earlier.
    if (errorCode(error) === 'EEXIST') return openKey(path);
    throw error;
  }
}
