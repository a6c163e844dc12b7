import type { MessageBus } from 'dbus-next';

/** Opens the line over which the programs of a Linux desktop speak. Null where there is none. */
export async function openSessionBus(): Promise<MessageBus | null> {
  const socket = readBusAddress(process.env.DBUS_SESSION_BUS_ADDRESS ?? '');
  if (socket === null) return null;
  const { sessionBus } = await import('dbus-next');
  return new Promise(resolve => {
    const bus = sessionBus({ busAddress: `unix:socket=${socket}` });
    bus.once('connect', () => resolve(bus));
    // Errors may come after the line has ended, too: the app goes on without it.
    bus.on('error', error => {
      console.error('[openSessionBus]', String(error));
      resolve(null);
    });
  });
}

/**
 * The first socket in an address, in the form that Node.js takes: the name of one without a file begins with a zero.
 */
export function readBusAddress(address: string): string | null {
  const [, kind, name = ''] = /(?:^|;)unix:(?:[^;]*,)?(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!kind) return null;
  return (kind === 'abstract' ? '\0' : '') + decodeURIComponent(name);
}
