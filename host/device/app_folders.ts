import { appendFile, lstat, mkdir, readdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { namesOfPath } from '../../device/files/path_names.ts';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import type { AppFiles, FileFolder } from '../../src/platform/files.ts';
import {
  closeToOthers,
  errorCode,
  flushFolder,
  privateFile,
  privateFolder,
  readFileIfAny,
  replaceFile,
  saveErrorOf,
  unfinishedEnding,
} from './disk.ts';
import type { HeldFile } from './held_file.ts';

/** The app's folders, side by side in one that holds nothing else. */
export class AppFolders implements AppFiles {
  private readonly changes = new SerialQueue();

  private constructor(
    private readonly root: string,
    private readonly folder?: HeldFile,
  ) {}

  static async open(root: string, folder?: HeldFile): Promise<AppFolders> {
    closeToOthers(root, privateFolder);
    return new AppFolders(root, folder);
  }

  async read(folder: FileFolder, path: string): Promise<Uint8Array | null> {
    return readFileIfAny(await this.place(folder, path));
  }

  write(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void> {
    return this.change(async () => replaceFile(await this.newPlace(folder, path), bytes));
  }

  append(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void> {
    return this.change(async () =>
      appendFile(await this.newPlace(folder, path), bytes, { mode: privateFile, flush: true }),
    );
  }

  rename(folder: FileFolder, from: string, to: string): Promise<void> {
    return this.change(async () => {
      const target = await this.newPlace(folder, to);
      await rename(await this.place(folder, from), target);
      await flushFolder(dirname(target));
    });
  }

  remove(folder: FileFolder, path: string): Promise<void> {
    return this.change(async () => rm(await this.place(folder, path), { recursive: true, force: true }));
  }

  async list(folder: FileFolder, path?: string): Promise<readonly string[]> {
    const names = await readdir(await this.place(folder, path)).catch(error => {
      if (errorCode(error) === 'ENOENT') return [];
      throw error;
    });
    return names.filter(name => !name.endsWith(unfinishedEnding)).sort();
  }

  private change(job: () => Promise<void>): Promise<void> {
    return this.changes.run(async () => {
      this.folder?.check();
      await job().catch(error => {
        throw saveErrorOf(error);
      });
      this.folder?.check();
    });
  }

  private async newPlace(folder: FileFolder, path: string): Promise<string> {
    const place = await this.place(folder, path);
    await mkdir(dirname(place), { recursive: true, mode: privateFolder });
    return place;
  }

  /** The path on the disk. It reaches nothing outside the folder, by no name and through no link. */
  private async place(folder: FileFolder, path?: string): Promise<string> {
    let place = this.root;
    for (const name of namesOfPath(folder, path)) {
      place = join(place, name);
      if (await isLink(place)) throw new Error('The path leads through a link');
    }
    return place;
  }
}

async function isLink(path: string): Promise<boolean> {
  try {
    return (await lstat(path)).isSymbolicLink();
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return false;
    throw error;
  }
}
