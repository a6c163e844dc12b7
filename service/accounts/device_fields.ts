import type { Fields } from '../web/fields.ts';

const names = [
  'device_id',
  'platform',
  'app_version',
  'os_name',
  'os_version',
  'device_model',
  'device_brand',
  'cpu_arch',
  'screen_size',
  'channel',
] as const;

/** What an app says of its device when it signs in. */
export type DeviceFields = Readonly<Record<(typeof names)[number], string>>;

export function readDevice(fields: Fields): DeviceFields {
  return Object.fromEntries(names.map(name => [name, fields.text(name)])) as DeviceFields;
}
