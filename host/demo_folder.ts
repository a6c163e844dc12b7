import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Ringer } from '../device/reminders/host_reminders.ts';
import type { PreferenceChanges } from '../src/platform/preferences.ts';
import { DataFolder } from './data_folder.ts';
import { privateFolder, saveErrorOf, unfinishedEnding } from './device/disk.ts';
import { FilePreferences } from './device/file_preferences.ts';
import type { HostPorts } from './host_ports.ts';
import { RemindersWithDemo } from './reminders/reminders_with_demo.ts';
import { StartRecord } from './start_record.ts';

/** Examples ring in the window that shows them, and nowhere else. */
const windowOnly: Ringer = {
  ring() {},
  tellMissed() {},
  silence() {},
  leaveToWindow() {},
  abilities: async () => ({ notices: false, alarms: false }),
};

/**
 * The examples of somebody who only looks around. While their folder is there, beside that of the user, they are what
 * the app shows. It comes and goes by a new name, in one step, wherever the app is cut off.
 */
export class DemoFolder {
  private readonly path: string;
  /** The name of the folder on its way in or out. */
  private readonly unfinished: string;
  private folder: DataFolder | null = null;
  /** The data of the examples. Null while nobody looks at them. */
  ports: HostPorts | null = null;

  constructor(
    dataFolder: string,
    private readonly own: HostPorts,
  ) {
    this.path = `${dataFolder}-demo-session`;
    this.unfinished = this.path + unfinishedEnding;
  }

  /** Shows the examples again when the last start has ended with them. */
  async reopen(): Promise<void> {
    try {
      await this.removeUnfinished();
      if (this.isThere) await this.open();
    } catch (error) {
      // The user's own data is there all the same.
      console.error('[DemoFolder]', error);
    }
  }

  async create(preferences: PreferenceChanges): Promise<HostPorts> {
    try {
      await this.remove();
      await mkdir(this.unfinished, { mode: privateFolder });
      new StartRecord(this.unfinished).note({ isDemo: true });
      await (await FilePreferences.open(join(this.unfinished, 'preferences.json'))).write(preferences);
      await rename(this.unfinished, this.path);
      return await this.open();
    } catch (error) {
      await this.remove().catch(() => {});
      throw saveErrorOf(error);
    }
  }

  async remove(): Promise<void> {
    await this.close();
    await this.removeUnfinished();
    if (!this.isThere) return;
    await rename(this.path, this.unfinished);
    await this.removeUnfinished();
  }

  async close(): Promise<void> {
    const { folder } = this;
    this.folder = null;
    this.ports = null;
    await folder?.close();
  }

  /** Whether the examples are there. What else has that name is somebody's own. */
  private get isThere(): boolean {
    return new StartRecord(this.path).isDemo;
  }

  private async open(): Promise<HostPorts> {
    this.folder = await DataFolder.claim(this.path, true, windowOnly);
    if (!this.folder) throw new Error(`${this.path} is in use`);
    const { ports } = this.folder;
    const { http, launches } = this.own;
    const reminders = new RemindersWithDemo(ports.reminders, this.own.reminders);
    this.ports = { ...ports, http, launches, reminders };
    return this.ports;
  }

  private removeUnfinished(): Promise<void> {
    return rm(this.unfinished, { recursive: true, force: true, maxRetries: 5 });
  }
}
