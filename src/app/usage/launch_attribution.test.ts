import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { type UsageParameters, usageEventsKey } from '../../app_state/usage_events.ts';
import { captureLaunchAttribution, currentAttributionParams } from './launch_attribution.ts';

test.each<[link: string, params: Readonly<Record<string, string>>]>([
  ['cvcal://show/todo', {}],
  [
    'cvcal://show/todo?utm_source=%20mail%20&utm_campaign=spring&entry=top&other=x',
    { source: 'mail', campaign_id: 'spring', entry: 'top' },
  ],
  [
    'cvcal://open?source=Windows',
    { source: 'Windows', campaign_id: 'win_app_guide_v1', from_platform: 'windows' },
  ],
  ['cvcal://open?campaign_id=WIN_1', { source: 'windows', campaign_id: 'WIN_1', from_platform: 'windows' }],
  ['no link', {}],
])('%s is counted for a week, where use is counted', async (link, params) => {
  await using testDevice = await createTestDevice();
  const recorded: UsageParameters[] = [];
  const capture = (reportToken?: string) => {
    const device = { ...testDevice, servers: { ...testDevice.servers, reportToken } };
    const services = new Services()
      .provide(deviceKey, device)
      .provide(usageEventsKey, { record: (_, parameters = {}) => void recorded.push(parameters) });
    return captureLaunchAttribution(services, link);
  };
  await testDevice.preferences.write({ usageReportsAccepted: true });
  await capture();
  expect([recorded, currentAttributionParams(testDevice)]).toEqual([[], {}]);
  await capture('token');
  expect(currentAttributionParams(testDevice)).toEqual(params);
  expect(recorded).toMatchObject(Object.keys(params).length > 0 ? [params] : []);
  testDevice.clock.advance(7 * 86_400_000 + 1);
  expect(currentAttributionParams(testDevice)).toEqual({});
});
