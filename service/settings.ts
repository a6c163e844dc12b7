import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { readModelSettings } from './assistant/model/model_settings.ts';
import { readSpeechSettings } from './assistant/recognition/speech.ts';
import { fingerprintOf, loadOwnCertificate } from './own_certificate.ts';
import { type Environment, readAddress, wrong } from './setting_values.ts';
import type { ServiceOptions } from './start_service.ts';

export interface Settings {
  readonly options: ServiceOptions;
  /** Of a certificate that only this service or its owner vouches for. */
  readonly fingerprint: string | null;
}

export async function readSettings(env: Environment): Promise<Settings> {
  const host = env.HOST || '127.0.0.1';
  const folder = env.DATA_FOLDER || defaultDataFolder(env);
  const isBehindProxy = env.BEHIND_PROXY === '1';
  const given = readCertificate(env);
  // Passwords and calendars never cross a network in plain text.
  const needsOwn = !given && !isBehindProxy && !isLoopback(host);
  const tls = needsOwn ? await loadOwnCertificate(folder) : given;
  return {
    options: {
      database: env.DATABASE_URL || join(folder, 'service.db'),
      host,
      ports: [readPort(env.PORT)],
      tls: tls ?? undefined,
      isBehindProxy,
      publicUrl: readAddress(env, 'PUBLIC_URL'),
      dataFolder: folder,
      forecast: {
        forecast: readAddress(env, 'FORECAST_URL'),
        airQuality: readAddress(env, 'AIR_QUALITY_URL'),
      },
      model: readModelSettings(env),
      speech: readSpeechSettings(env),
      mail: readMail(env),
      smsUrl: env.SMS_URL || undefined,
      reportToken: readReportToken(env),
    },
    fingerprint: tls && fingerprintOf(tls.cert),
  };
}

function readPort(text = ''): number {
  const port = Number(text || 8470);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw wrong('PORT');
  return port;
}

/** Apps with any other text in its place report nothing. */
function readReportToken({ REPORT_TOKEN }: Environment) {
  if (REPORT_TOKEN && !/^[\da-f]{48}$/.test(REPORT_TOKEN)) throw wrong('REPORT_TOKEN');
  return REPORT_TOKEN || undefined;
}

function readCertificate({ TLS_CERT, TLS_KEY }: Environment) {
  if (!TLS_CERT && !TLS_KEY) return null;
  if (!TLS_CERT || !TLS_KEY) throw wrong('TLS_CERT, TLS_KEY');
  return { cert: readFileSync(TLS_CERT, 'utf8'), key: readFileSync(TLS_KEY, 'utf8') };
}

function readMail({ SMTP_URL, MAIL_FROM }: Environment) {
  if (!SMTP_URL) return undefined;
  if (!/^smtps?:/.test(SMTP_URL) || !MAIL_FROM) throw wrong('SMTP_URL, MAIL_FROM');
  return { server: SMTP_URL, from: MAIL_FROM };
}

function isLoopback(host: string): boolean {
  return host === 'localhost' || host === '::1' || /^127\.\d+\.\d+\.\d+$/.test(host);
}

/** Beside that of the app. */
function defaultDataFolder({ LOCALAPPDATA, XDG_DATA_HOME }: Environment): string {
  const places: Partial<Record<NodeJS.Platform, string>> = {
    win32: LOCALAPPDATA || join(homedir(), 'AppData', 'Local'),
    darwin: join(homedir(), 'Library', 'Application Support'),
  };
  const place = places[process.platform] ?? (XDG_DATA_HOME || join(homedir(), '.local', 'share'));
  return join(place, 'corvel-calendar-service');
}
