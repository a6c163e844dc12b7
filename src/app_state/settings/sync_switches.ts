import { CloudSyncModule } from '../enumerations.ts';

/** Which kinds of data the user lets the cloud have. A module without a switch is on. */
export type SyncSwitches = Readonly<Partial<Record<CloudSyncModule, boolean>>>;

export function readSyncSwitches(json: Readonly<Record<string, unknown>>): SyncSwitches {
  return Object.fromEntries(
    CloudSyncModule.values.flatMap(module => {
      const isOn = json[module];
      return typeof isOn === 'boolean' ? [[module, isOn]] : [];
    }),
  );
}
