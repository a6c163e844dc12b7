import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { errorCode } from '../device/disk.ts';

/**
 * Listens on both loopback addresses, and on another port when the wanted one is taken. Browsers ask ::1 first: were it
 * left free, another user of this machine could answer there.
 */
export async function listenOnLoopback(
  wanted: number,
): Promise<{ port: number; servers: readonly Server[] }> {
  const servers: Server[] = [];
  let port = wanted;
  try {
    for (const address of ['127.0.0.1', '::1']) {
      const server = createServer().listen(port, address);
      await once(server, 'listening');
      servers.push(server);
      const bound = server.address();
      if (typeof bound === 'object' && bound) port = bound.port;
    }
  } catch (error) {
    const code = errorCode(error);
    // Low ports are not for everybody.
    if (code === 'EADDRINUSE' || (code === 'EACCES' && wanted !== 0)) {
      for (const server of servers) server.close();
      return listenOnLoopback(0);
    }
    // Not every machine has ::1.
    if (servers.length === 0) throw error;
  }
  return { port, servers };
}
