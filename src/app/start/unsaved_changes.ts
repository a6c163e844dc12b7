import type { JoinedEffects } from '../../app_state/effects.ts';

/** Counts the changes that are being saved, since a window that is closed now would lose them. */
export class UnsavedChanges {
  private count = 0;

  constructor(effects: Pick<JoinedEffects, 'join'>) {
    effects.join({
      saving: change => {
        this.count++;
        const end = () => {
          this.count--;
        };
        change.then(end, end);
      },
    });
  }

  get isAny(): boolean {
    return this.count > 0;
  }
}
