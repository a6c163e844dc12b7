import { readFileSync } from 'node:fs';
import { isIP } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { createSecureContext } from 'node:tls';
import { readModelSettings } from './assistant/model/model_settings.ts';
import { readSpeechSettings } from './assistant/recognition/speech.ts';
import { fingerprintOf, loadOwnCertificate } from './own_certificate.ts';
import { type Environment, readAddress, wrong } from './setting_values.ts';
import type { ServiceOptions } from './start_service.ts';
import { isPostgres } from './storage/database.ts';
import type { Certificate } from './web/renewed_certificate.ts';

export interface Settings {
  readonly options: ServiceOptions;
  /** Fingerprint of a certificate that only this service or its owner vouches for. */
  readonly fingerprint: string | null;
}

const usualAccountSize = 5000;

export async function readSettings(env: Environment): Promise<Settings> {
  const host = readHost(env);
  const { database, folder } = readPlaces(env);
  const isBehindProxy = readSwitch(env, 'BEHIND_PROXY');
  readSwitch(env, 'PICTURES');
  const given = readCertificate(env);
  // Passwords and calendars never cross a network in plain text.
  const needsOwn = !given && !isBehindProxy && !isLoopback(host);
  const tls = needsOwn ? await loadOwnCertificate(folder) : given;
  return {
    options: {
      database,
      host,
      ports: [readNumber(env, 'PORT', 8470, 0, 65_535)],
      tls: tls ?? undefined,
      readTls: given ? () => readFiles(env) : undefined,
      isBehindProxy,
      publicUrl: readAddress(env, 'PUBLIC_URL'),
      dataFolder: folder,
      accountSize: readNumber(env, 'ACCOUNT_SIZE', usualAccountSize, 1) * 1_000_000,
      invited: readInvited(env),
      forecast: {
        forecast: readAddress(env, 'FORECAST_URL'),
        airQuality: readAddress(env, 'AIR_QUALITY_URL'),
      },
      model: readModelSettings(env),
      speech: readSpeechSettings(env),
      mail: readMail(env),
      smsUrl: readAddress(env, 'SMS_URL') && env.SMS_URL,
      reportToken: readReportToken(env),
    },
    fingerprint: tls && fingerprintOf(tls.cert),
  };
}

/** Where the accounts are. */
export function readPlaces(env: Environment): { readonly database: string; readonly folder: string } {
  const folder = env.DATA_FOLDER || defaultDataFolder(env);
  const { DATABASE_URL: address } = env;
  // Any other address would be taken for the name of a file.
  if (address && !isPostgres(address)) throw wrong('DATABASE_URL');
  return { database: address || join(folder, 'service.db'), folder };
}

function readHost({ HOST }: Environment): string {
  if (HOST && !isIP(HOST) && !/^[\w.-]+$/.test(HOST)) throw wrong('HOST');
  return HOST || '127.0.0.1';
}

function readSwitch(env: Environment, name: string): boolean {
  if (!['', '0', '1', undefined].includes(env[name])) throw wrong(name);
  return env[name] === '1';
}

function readNumber(env: Environment, name: string, usual: number, least: number, most = 1e9): number {
  const number = Number(env[name] || usual);
  if (!Number.isInteger(number) || number < least || number > most) throw wrong(name);
  return number;
}

function readInvited({ SIGN_UP }: Environment) {
  const addresses = SIGN_UP?.toLowerCase().match(/[^\s,]+/g) ?? undefined;
  if (addresses?.some(address => !/@|^\d+$/.test(address))) throw wrong('SIGN_UP');
  return addresses;
}

/** Reads the token for reports. Apps that are started with a text of any other form report nothing. */
function readReportToken({ REPORT_TOKEN }: Environment) {
  if (REPORT_TOKEN && !/^[\da-f]{48}$/.test(REPORT_TOKEN)) throw wrong('REPORT_TOKEN');
  return REPORT_TOKEN || undefined;
}

function readCertificate(env: Environment): Certificate | null {
  if (!env.TLS_CERT && !env.TLS_KEY) return null;
  try {
    const certificate = readFiles(env);
    createSecureContext(certificate);
    return certificate;
  } catch (error) {
    throw wrong(`TLS_CERT, TLS_KEY: ${(error as Error).message}`);
  }
}

function readFiles({ TLS_CERT = '', TLS_KEY = '' }: Environment): Certificate {
  return { cert: readFileSync(TLS_CERT, 'utf8'), key: readFileSync(TLS_KEY, 'utf8') };
}

function readMail({ SMTP_URL, MAIL_FROM }: Environment) {
  if (!SMTP_URL && !MAIL_FROM) return undefined;
  const isServer = SMTP_URL && /^smtps?:/.test(SMTP_URL) && URL.canParse(SMTP_URL);
  if (!isServer) throw wrong('SMTP_URL');
  if (!MAIL_FROM?.includes('@')) throw wrong('MAIL_FROM');
  return { server: SMTP_URL, from: MAIL_FROM };
}

function isLoopback(host: string): boolean {
  return host === 'localhost' || host === '::1' || /^127\.\d+\.\d+\.\d+$/.test(host);
}

/** The folder beside that of the app. */
function defaultDataFolder({ LOCALAPPDATA, XDG_DATA_HOME }: Environment): string {
  const places: Partial<Record<NodeJS.Platform, string>> = {
    win32: LOCALAPPDATA || join(homedir(), 'AppData', 'Local'),
    darwin: join(homedir(), 'Library', 'Application Support'),
  };
  const place = places[process.platform] ?? (XDG_DATA_HOME || join(homedir(), '.local', 'share'));
  return join(place, 'corvel-calendar-service');
}
