import { mkdirSync } from 'node:fs';
import type { Ringer } from '../device/reminders/host_reminders.ts';
import { privateFolder } from './device/disk.ts';
import { openHostPorts } from './host_ports.ts';
import { StartLock } from './start_lock.ts';
import { StartRecord } from './start_record.ts';

/** A data folder that this process has for itself. */
export class DataFolder {
  private constructor(
    readonly record: StartRecord,
    readonly ports: Awaited<ReturnType<typeof openHostPorts>>,
    private readonly lock: StartLock,
  ) {}

  /** Takes a data folder. Null while another start has it. */
  static async claim(path: string, isDemo: boolean, ringer: Ringer): Promise<DataFolder | null> {
    mkdirSync(path, { recursive: true, mode: privateFolder });
    const lock = StartLock.take(path);
    if (!lock) return null;
    // Nobody may follow the address of the last start any more.
    const record = new StartRecord(path, lock.file);
    record.note({ address: null, isDemo, waitingProcess: 0 });
    return new DataFolder(record, await openHostPorts(path, lock.file, ringer), lock);
  }

  /** Whether somebody has put other data in its place. */
  get isLost(): boolean {
    return this.lock.file.isLost;
  }

  async close(): Promise<void> {
    await this.ports.preferences.finishWrites();
    this.ports.databases.closeAll();
    await this.ports.reminders.stop();
    this.lock.release();
  }
}
