import type { JsonObject } from '../../base/text/json_object.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { parseApiResult } from './api_result.ts';
import type { UserManager } from './user_manager.ts';

/** In the lists of the service, 1 to 3 are phones. */
const computer = 4;

/** What a sign-in says of this device. */
export async function deviceInfoFields({ api }: UserManager): Promise<JsonObject> {
  const { name, version, processor } = api.device.system;
  const { appVersion } = await import('../../app_state/app_version.ts');
  return {
    device_id: await api.getDeviceId(),
    platform: computer,
    app_version: appVersion,
    os_name: name,
    os_version: version,
    cpu_arch: processor,
  };
}

/** 9: a code was sent by text message; 11: by e-mail. False when nobody counts that. Never fails. */
export async function reportAction(users: UserManager, action: number): Promise<boolean> {
  const { api, currentUser } = users;
  const { reportToken } = api.device.servers;
  if (!reportToken) return false;
  try {
    const facts = Object.entries(await deviceInfoFields(users)).map(([name, value]) => [name, String(value)]);
    const url = api.buildUserUrl('report/action', {
      action: String(action),
      user_id: String(currentUser?.id ?? 0),
      timezone: deviceTimeZone().name,
      ...Object.fromEntries(facts),
    });
    const headers = { 'x-report-token': reportToken };
    const { status, text } = await api.send({ method: 'GET', url, headers }, 10_000);
    return parseApiResult(status, text).ok;
  } catch {
    return false;
  }
}
