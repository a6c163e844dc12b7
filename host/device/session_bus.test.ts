/*
 * Checks how a bus address is turned into a socket, and that a failed connection gives null.
 */
import { expect, test, vi } from 'vitest';
import { openSessionBus, readBusAddress } from './session_bus.ts';

// In the second row the guid is skipped, `%2d` becomes a hyphen, and the first of two sockets
// wins.
test.each([
  ['unix:path=/run/user/1000/bus', '/run/user/1000/bus'],
  ['unix:guid=1,abstract=/tmp/dbus%2d1;unix:path=/b', '\0/tmp/dbus-1'],
  ['tcp:host=a,port=1', null],
  ['', null],
])('the socket of "%s"', (address, socket) => expect(readBusAddress(address)).toBe(socket));

test('a bus that has ended is none', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // This address can be read, so the null comes from the failed connection.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere/bus');
  expect(await openSessionBus()).toBeNull();
  expect(log).toHaveBeenCalledOnce();
});
