import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { countsUsage } from '../../app_state/usage_reports.ts';
import { decodeJsonObject, isJsonObject } from '../../base/text/json_object.ts';
import type { Device } from '../../platform/device.ts';

const keptKey = 'cvdata_attribution_v2';
const lifetime = 7 * 86_400_000;

/** Notes which campaign has led here, as the link says that opened the app. */
export async function captureLaunchAttribution(services: Services, link: string): Promise<void> {
  const device = services.get(deviceKey);
  if (!countsUsage(device) || !URL.canParse(link)) return;
  const { searchParams, protocol, host, pathname } = new URL(link);
  const params = attributionOf(searchParams);
  if (Object.keys(params).length === 0) return;
  const where = { scheme: protocol.slice(0, -1), host, path: pathname };
  services.get(usageEventsKey).record('app_attribution_open', { ...params, ...where });
  const kept = JSON.stringify({ params, captured_at_ms: device.clock.instant });
  await device.preferences.write({ [keptKey]: kept });
}

/** The noted campaign, for the report of the installation, which may come days later. */
export function currentAttributionParams({
  preferences,
  clock,
}: Pick<Device, 'preferences' | 'clock'>): Readonly<Record<string, string>> {
  const kept = decodeJsonObject(preferences.getString(keptKey));
  const isOld = clock.instant - Number(kept?.captured_at_ms) > lifetime;
  return isJsonObject(kept?.params) && !isOld ? (kept.params as Record<string, string>) : {};
}

function attributionOf(query: URLSearchParams): Record<string, string> {
  const read = (name: string, otherName = name) =>
    query.get(name)?.trim() || query.get(otherName)?.trim() || '';
  const isWindows = (text: string) => text.toLowerCase() === 'windows';
  let source = read('source', 'utm_source');
  let platform = read('from_platform');
  let campaign = read('campaign_id', 'utm_campaign');
  if (!source && !platform && campaign.toLowerCase().startsWith('win_')) source = 'windows';
  if (!platform && isWindows(source)) platform = 'windows';
  if (!campaign && (isWindows(source) || isWindows(platform))) campaign = 'win_app_guide_v1';
  const params = { source, campaign_id: campaign, entry: read('entry'), from_platform: platform };
  return Object.fromEntries(Object.entries(params).filter(([, text]) => text));
}
