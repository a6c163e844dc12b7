import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { cp, mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

const day = 24 * 60 * 60 * 1000;
const lists = ['package.json', 'package-lock.json'];

/**
 * The packages that read pictures: 200 MB that the app does not need to start. They lie beside the builds, which all
 * share them, and each change of their versions has another folder.
 */
export class PicturePackages {
  readonly folder: string;
  private readonly source: string;

  /** `root` is the folder of the whole project. */
  constructor(
    root: string,
    private readonly env: NodeJS.ProcessEnv = process.env,
  ) {
    this.source = join(root, 'service', 'pictures');
    const versions = createHash('sha256').update(readFileSync(join(this.source, 'package-lock.json')));
    this.folder = join(root, '.cache', 'pictures', versions.digest('hex').slice(0, 12));
  }

  /** Whether the first start of a service installs them. */
  get areWanted(): boolean {
    return this.env.PICTURES !== '0';
  }

  get areInstalled(): boolean {
    return this.areWanted && existsSync(this.folder);
  }

  /** Installs the packages, and gives whether they are there. Without a network the next start tries again. */
  async install(): Promise<boolean> {
    if (!this.areWanted) return false;
    // Several services may try at a time, and one may be ended half-way.
    const unfinished = `${this.folder}.${process.pid}`;
    try {
      await this.removeOld();
      if (this.areInstalled) return true;
      await mkdir(unfinished);
      for (const list of lists) await cp(join(this.source, list), join(unfinished, list));
      // No script of a package runs as it is installed.
      const npm = spawn('npm ci --ignore-scripts --no-audit --no-fund', {
        cwd: unfinished,
        shell: true,
        stdio: 'ignore',
        windowsHide: true,
      });
      const [code] = await once(npm, 'exit');
      if (code === 0 && !this.areInstalled) await rename(unfinished, this.folder);
    } catch {
      // The app goes on without them.
    }
    await rm(unfinished, { recursive: true, force: true }).catch(() => {});
    return this.areInstalled;
  }

  /** Removes packages of other versions, and what was left unfinished. */
  private async removeOld(): Promise<void> {
    const parent = dirname(this.folder);
    await mkdir(parent, { recursive: true });
    for (const name of await readdir(parent)) {
      const path = join(parent, name);
      const isOld = Date.now() - (await stat(path)).mtimeMs > day;
      if (isOld && name !== basename(this.folder)) await rm(path, { recursive: true, force: true });
    }
  }
}
