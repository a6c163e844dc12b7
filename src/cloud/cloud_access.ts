import type { AppSettings } from '../app_state/settings/app_settings.ts';
import type { UserManager } from './session/user_manager.ts';

/** One run of sending or fetching for an account, under the settings that hold when it begins. */
export interface CloudRun {
  readonly userId: number;
  /** Whether account and settings are still the same. If not, the run writes nothing more, here or there. */
  isCurrent(): boolean;
}

/** Ends a run whose account or settings have changed. Nobody has to hear of it. */
export class StaleRunError extends Error {
  override readonly name = 'StaleRunError';
}

interface AccessNeeds {
  /** Null: the app has no service. */
  readonly users: UserManager | null;
  readonly settings: Pick<AppSettings, 'syncScopeRevision' | 'enableCloudSync'>;
}

/** Tells who may speak with the cloud, and whether what was begun may go on. A renewed token changes nothing. */
export class CloudAccess {
  private userId: number | null = null;
  /** Rises with another user and with each sign-out, also when the same user returns. */
  private generation = 0;

  constructor(private readonly needs: AccessNeeds) {
    needs.users?.sessionChangeCount.listen(() => this.noteUser());
    this.noteUser();
  }

  /** Begins a run; null while nobody may use the cloud. */
  begin(): CloudRun | null {
    const { generation, userId } = this;
    const { syncScopeRevision } = this.needs.settings;
    const revision = syncScopeRevision.value;
    if (userId === null || !this.isOpen()) return null;
    const isCurrent = () =>
      generation === this.generation && revision === syncScopeRevision.value && this.isOpen();
    return { userId, isCurrent };
  }

  isOpen(): boolean {
    const { users, settings } = this.needs;
    return users?.hasUsableCloudSession === true && settings.enableCloudSync;
  }

  /** Ends all runs, as when another window takes over. */
  stop(): void {
    this.generation++;
    this.userId = null;
  }

  private noteUser(): void {
    const { users } = this.needs;
    // A sign-out ends all runs, even if it fails and the user stays: much may be gone by then.
    const userId = users?.signingOut.value ? null : (users?.currentUser?.id ?? null);
    if (userId === this.userId) return;
    this.userId = userId;
    this.generation++;
  }
}
