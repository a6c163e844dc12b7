import { spawn } from 'node:child_process';
import type { Links } from '../../src/platform/links.ts';

const harmlessSchemes = ['http:', 'https:', 'mailto:', 'tel:'];

/** Opens addresses with whatever the user has set for them. */
export class SystemLinks implements Links {
  async open(address: string): Promise<boolean> {
    const harmless = harmlessAddress(address);
    if (harmless === null) return false;
    const [program, ...options] = openers[process.platform] ?? ['xdg-open'];
    return start(program, [...options, harmless]);
  }
}

/** The address in its normal form, in which nothing can be taken for an option; null when its scheme is not known. */
export function harmlessAddress(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, href } = new URL(address);
  return harmlessSchemes.includes(protocol) ? href : null;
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
