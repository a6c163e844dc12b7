import { countsUsage } from '../../app_state/usage_reports.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ApiClient, ServiceRequest } from './api_client.ts';
import type { UserManager } from './user_manager.ts';

/** The number for computers in the lists of the service, where 1 to 3 are phones. */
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

/**
 * Reports an action. 1: installed; 3: started; 4: in sight; 9: a code was sent by text message; 11: by e-mail. False
 * when nobody counts that, or it has not arrived. Never fails.
 */
export async function reportAction(users: UserManager, action: number): Promise<boolean> {
  const { api, currentUser } = users;
  if (!countsUsage(api.device)) return false;
  try {
    const facts = Object.entries(await deviceInfoFields(users)).map(([name, value]) => [name, String(value)]);
    const url = api.buildUserUrl('report/action', {
      action: String(action),
      user_id: String(currentUser?.id ?? 0),
      timezone: deviceTimeZone().name,
      ...Object.fromEntries(facts),
    });
    return await sendReport(api, { method: 'GET', url }, 10_000);
  } catch {
    return false;
  }
}

/** Sends a report. True once the service says that it has it. */
export async function sendReport(
  api: ApiClient,
  request: Omit<ServiceRequest, 'headers'>,
  longestWait?: number,
): Promise<boolean> {
  const headers = {
    'content-type': 'application/json',
    'x-report-token': api.device.servers.reportToken ?? '',
  };
  const { status, text } = await api.send({ ...request, headers }, longestWait);
  const answer: unknown = JSON.parse(text);
  return status >= 200 && status < 300 && isJsonObject(answer) && answer.errcode === 0;
}
