import { spawn } from 'node:child_process';
import { harmlessAddress, type Links } from '../../src/platform/links.ts';

/** Opens addresses with whatever the user has set for them. */
export class SystemLinks implements Links {
  async open(address: string): Promise<boolean> {
    const harmless = harmlessAddress(address);
    if (harmless === null) return false;
    const [program, ...options] = openers[process.platform] ?? ['xdg-open'];
    return start(program, [...options, harmless]);
  }
}

const openers: Partial<Record<NodeJS.Platform, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Without a shell, which would read characters of the address as commands. */
function start(program: string, values: readonly string[]): Promise<boolean> {
  return new Promise(resolve => {
    const child = spawn(program, values, { detached: true, stdio: 'ignore' });
    child.once('spawn', () => resolve(true));
    child.once('error', error => {
      // The message alone: the error also holds the address.
      console.error('[SystemLinks]', error.message);
      resolve(false);
    });
    child.unref();
  });
}
