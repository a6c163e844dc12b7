import { type ChildProcess, spawn } from 'node:child_process';
import { harmlessAddress, type Links } from '../../src/platform/links.ts';

/** Opens addresses with whatever the user has set for them. */
export class SystemLinks implements Links {
  async open(address: string): Promise<boolean> {
    const harmless = harmlessAddress(address);
    if (harmless === null) return false;
    const child = openInSystem(harmless);
    return new Promise(resolve => {
      child.once('spawn', () => resolve(true));
      child.once('error', error => {
        // The message alone: the error also holds the address.
        console.error('[SystemLinks]', error.message);
        resolve(false);
      });
    });
  }
}

const openers: Partial<Record<NodeJS.Platform, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens an address without a shell, which would read characters of it as commands. */
export function openInSystem(address: string): ChildProcess {
  const [program, ...options] = openers[process.platform] ?? ['xdg-open'];
  const child = spawn(program, [...options, address], { detached: true, stdio: 'ignore' });
  child.unref();
  return child;
}
