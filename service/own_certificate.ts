import { X509Certificate } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import { generate } from 'selfsigned';

const years = 30;

/**
 * A certificate that no authority has signed: apps know it by its fingerprint. It is made once and kept, with its key,
 * in the folder.
 */
export async function loadOwnCertificate(folder: string) {
  const path = join(folder, 'certificate.pem');
  if (!existsSync(path)) {
    const end = new Date();
    end.setFullYear(end.getFullYear() + years);
    const name = [{ name: 'commonName', value: 'Corvel Calendar' }];
    const made = await generate(name, { keyType: 'ec', algorithm: 'sha256', notAfterDate: end });
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(`${path}.unfinished`, made.private + made.cert, { mode: 0o600 });
    renameSync(`${path}.unfinished`, path);
  }
  const pem = readFileSync(path, 'utf8');
  return { cert: pem, key: pem };
}

/**
 * The fingerprint by which apps know a certificate. Null for one that a public authority has signed: they need none.
 */
export function fingerprintOf(pem: string): string | null {
  const chain = pem.match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g) ?? [];
  const certificates = chain.map(text => new X509Certificate(text));
  const authorities = new Set(rootCertificates.map(text => new X509Certificate(text).subject));
  if (certificates.some(({ issuer }) => authorities.has(issuer))) return null;
  return certificates[0]?.fingerprint256.replaceAll(':', '').toLowerCase() ?? null;
}
