import { SerialQueue } from '../../base/async/serial_queue.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { readInteger, readText } from '../../base/text/stored_values.ts';
import type { Device } from '../../platform/device.ts';
import { sessionTokenKey as tokenKey } from '../../platform/pushed_reminder.ts';
import { readPreference } from '../../platform/read_preference.ts';
import { UserProfile } from './user_profile.ts';

const profileKey = 'auth_user_info';
const demoKey = 'auth_demo_session';
/** The name of an account that had signed out, which earlier versions kept here. */
const formerNameKey = 'retained_account_name';

export interface SessionToken {
  readonly text: string;
  /** Null until the service has said whose it is. */
  readonly userId: number | null;
}

export interface Session {
  readonly profile: UserProfile | null;
  readonly token: SessionToken | null;
  readonly isDemo: boolean;
}

export const noSession: Session = { profile: null, token: null, isDemo: false };

/** Who was signed in at the last start. A token counts only with a profile, and only for the service that gave it. */
export class StoredSession {
  private readonly queue = new SerialQueue();
  private storedToken: string | null = null;

  constructor(
    private readonly device: Pick<Device, 'preferences' | 'secrets'>,
    private readonly address: string,
  ) {}

  async read(): Promise<Session> {
    const { preferences, secrets } = this.device;
    const profile = readPreference(preferences, profileKey, text => {
      const json = decodeJsonObject(text);
      return json && UserProfile.fromJson(json);
    });
    if (!profile) return noSession;
    if (preferences.getBool(demoKey)) return { profile, token: null, isDemo: true };
    this.storedToken = await secrets.read(tokenKey);
    return { profile, token: this.readToken(), isDemo: false };
  }

  /** Stores that nobody is signed in any more. */
  end(): Promise<void> {
    const { preferences, secrets } = this.device;
    return this.queue.run(async () => {
      await preferences.write({ [profileKey]: null, [demoKey]: null, [formerNameKey]: null });
      this.storedToken = null;
      // The token counts for nothing without a profile.
      await secrets.remove(tokenKey).catch(error => console.error('[StoredSession]', error));
    });
  }

  write({ profile, token, isDemo }: Session): Promise<void> {
    const writeToken = async () => {
      const text = token && JSON.stringify({ ...token, service: this.address });
      if (text === this.storedToken) return;
      if (text) await this.device.secrets.write(tokenKey, text);
      else await this.device.secrets.remove(tokenKey);
      this.storedToken = text;
    };
    return this.queue.run(async () => {
      // The profile comes last and settles who is signed in, wherever this is cut off.
      await writeToken();
      await this.device.preferences.write({
        [profileKey]: profile && JSON.stringify(profile.toJson()),
        [demoKey]: isDemo || null,
        [formerNameKey]: null,
      });
    });
  }

  finishWrites(): Promise<void> {
    return this.queue.run(() => {});
  }

  private readToken(): SessionToken | null {
    const { text, userId, service } = decodeJsonObject(this.storedToken) ?? {};
    const token = readText(text);
    return token && service === this.address ? { text: token, userId: readInteger(userId) } : null;
  }
}
