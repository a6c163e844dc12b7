import { createSecureContext, type Server } from 'node:tls';
import { minute } from '../service_clock.ts';

/** PEM texts. */
export interface Certificate {
  readonly cert: string;
  readonly key: string;
}

/**
 * Lets a new certificate count as soon as it lies where the old one was: public ones last for weeks. The result ends
 * it.
 */
export function followCertificate(
  servers: readonly Server[],
  read: () => Certificate,
  print: (line: string) => void,
): () => void {
  let seen = textOf(read);
  const timer = setInterval(() => {
    const text = textOf(read);
    if (text === seen) return;
    seen = text;
    try {
      const certificate = read();
      // The certificate may be written a moment before its key.
      createSecureContext(certificate);
      for (const server of servers) server.setSecureContext(certificate);
      print('已读取新证书 (new certificate)');
    } catch {
      print('证书不正确，未采用 (certificate not as it should be, left out)');
    }
  }, minute);
  return () => clearInterval(timer);
}

function textOf(read: () => Certificate): string {
  try {
    return JSON.stringify(read());
  } catch {
    return '';
  }
}
