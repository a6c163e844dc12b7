import type { CloudDevice } from './cloud_device.ts';

export interface RandomChange {
  readonly text: string;
  readonly run: () => Promise<unknown>;
  /**
   * The record that has to be there from then on. `deleted` are those that may be gone. Lines of `shownOn` name them as
   * ` ID: `.
   */
  readonly created?: string;
  readonly deleted?: string | readonly string[];
  /** The todo that the change is about. */
  readonly todoId?: string;
}

/** What somebody does at random with some kinds of record, on devices that must hold the same in the end. */
export interface RandomWork {
  /** What may be done now. `value` is the id or name of a new record. */
  changes(
    device: CloudDevice,
    value: string,
    pick: <T>(choices: readonly T[]) => T | undefined,
  ): readonly RandomChange[];
  /**
   * Whether what is created is a part of a record. After a service was put back, the newer state of the whole record
   * holds.
   */
  readonly createsParts?: boolean;
  /** The files with the records. A device may lose them. */
  readonly files?: readonly string[];
  /** All that must be equal on the devices, a line for each record. */
  shownOn(device: CloudDevice): readonly string[];
}
