import { Agent, type AgentOptions, type RequestOptions } from 'node:https';
import type { Duplex } from 'node:stream';
import { type ConnectionOptions, connect } from 'node:tls';
import { HttpError } from '../../src/platform/http.ts';

type Connected = (error: Error | null, connection: Duplex) => void;

/** Knows a server by its certificate alone. A request gets the connection only when that is the right one. */
export class FingerprintAgent extends Agent {
  constructor(
    options: AgentOptions,
    /** SHA-256, as hexadecimal digits in capitals. */
    private readonly fingerprint: string,
  ) {
    // A session that is taken up again need not bring the certificate.
    super({ ...options, maxCachedSessions: 0 });
  }

  override createConnection(options: RequestOptions, connected: Connected = () => {}): undefined {
    const connection = connect({ ...(options as ConnectionOptions), rejectUnauthorized: false });
    const fail = (error: Error) => connected(error, connection);
    connection.once('error', fail).once('secureConnect', () => {
      connection.off('error', fail);
      if (connection.getPeerCertificate().fingerprint256?.replaceAll(':', '') === this.fingerprint) {
        connected(null, connection);
      } else {
        connection.destroy();
        fail(new HttpError('certificate', 'The server has another certificate'));
      }
    });
  }
}
