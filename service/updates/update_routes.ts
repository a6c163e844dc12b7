import { join } from 'node:path';
import { isJsonObject, type JsonObject } from '../../src/base/text/json_object.ts';
import { WorkStateSnapshot } from '../../src/calendar_core/days/work_state_snapshot.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import { WrittenFile } from './written_file.ts';

/** New versions, days off and settings for all apps, as three files have them at that moment. */
export function updateRoutes(
  folder: string | undefined,
  print: (line: string) => void,
  abilities: () => object = () => ({}),
): Routes {
  const fileOf = <Content>(name: string, read: (json: unknown) => Content | null) =>
    folder === undefined ? null : new WrittenFile(join(folder, name), read, print);
  const update = fileOf('update.json', readUpdate);
  const workdays = fileOf('workdays.json', WorkStateSnapshot.parse);
  const config = fileOf('config.json', readConfig);

  async function checkUpdate({ fields, headers }: Call) {
    const [offer, days] = [await update?.load(), await workdays?.load()];
    // A phone has the app from here, and fetches a new version by itself.
    const isOnPhone = headers['sec-fetch-site'] === 'same-origin';
    const isNewer = offer && !isOnPhone && compareVersions(offer.new_version, fields.text('version')) > 0;
    // Days that the app has already are sent, too: without any, it asks a public list.
    return { data: { ...(isNewer ? offer : { type: 0 }), ...(days && { workstate: days.toJson() }) } };
  }

  return {
    'GET /update/check': open(checkUpdate),
    'GET /app/config': open(async () => ({
      ...{ ai_enabled: true, ...abilities() },
      ...(await config?.load()),
    })),
  };
}

interface Update extends JsonObject {
  readonly new_version: string;
}

function readUpdate(json: unknown): Update | null {
  if (!isJsonObject(json)) return null;
  const { new_version, type, url = '', package_url = '' } = json;
  const leadsToPages = [url, package_url].every(address => address === '' || /^https:/.test(String(address)));
  const isRight = typeof new_version === 'string' && [0, 1, 2, 3].includes(type as number) && leadsToPages;
  return isRight ? { ...json, new_version } : null;
}

/**
 * Reads the settings for apps. All of them would refuse one with a code of its own, or with a switch that they cannot
 * read.
 */
function readConfig(json: unknown): JsonObject | null {
  if (!isJsonObject(json) || 'errcode' in json) return null;
  return ['undefined', 'boolean'].includes(typeof json.ai_enabled) ? json : null;
}

/** Compares versions by their numbers: 0.10.0 comes after 0.9.2. */
function compareVersions(a: string, b: string): number {
  return a.localeCompare(b, 'en', { numeric: true });
}
