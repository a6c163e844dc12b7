import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { RemoteConfigManager } from './remote_config_manager.ts';

const userId = 1767225600;
const notice = { enabled: true, title: '年历', jump_url: 'https://example.com' };
const popup = { slot_id: 'startup_popup', ...notice };
const banner = (id: string) => ({ slot_id: 'almanac_banner', id, ...notice });

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/** Starts the app once more, with a service that answers what `answer` gives. */
async function startApp(device: TestDevice, answer: () => JsonObject | null = () => null) {
  const config = new RemoteConfigManager(device, signedInUsers({ clock: device.clock, answer }));
  await config.load();
  return config;
}

test('what the service says counts at once and at the next start, and no other answer changes it', async () => {
  await using device = await createTestDevice();
  const first = await startApp(device, () => ({ ad_list: [popup] }));
  await first.refresh();
  expect(first.startupPopupSlot).toBeNull();

  const pages = 'https://friends.example.com/s';
  const good = { ai_enabled: false, ad_list: [popup], wx_miniprogram_fallback_url: ` ${pages} ` };
  const refused = [{ errcode: -10 }, { errcode: null }, { ai_enabled: 'false' }, null];
  let changes = 0;
  for (const answer of [good, good, ...refused]) {
    const config = await startApp(device, () => answer);
    config.listen(() => changes++);
    await config.refresh();
    expect([config.startupPopupSlot?.title, config.aiEnabled, config.sharePages]).toEqual([
      '年历',
      false,
      pages,
    ]);
    expect(changes).toBe(1);
  }
  await device.preferences.write({ remote_config_v1: '{"ad_list":' });
  expect((await startApp(device)).startupPopupSlot).toBeNull();
});

test.each<[JsonObject, isShown: boolean]>([
  [{}, true],
  [{ enabled: ' ON ' }, true],
  [{ enabled: 'perhaps' }, false],
  [{ title: '' }, false],
  [{ title: '', image_url: 'https://example.com/a.png' }, true],
  [{ jump_url: ' ' }, false],
  [{ test_user_id_list: [7] }, false],
  [{ test_user_id_list: `7, ${userId},0,-3` }, true],
  [{ start_at: '2027-03-01' }, true],
  [{ start_at: '2027-03-02' }, false],
  [{ start_at: 'soon', end_at: 'later' }, true],
  [{ end_at: '2027-02-28' }, false],
  [{ end_at: '2027-03-01' }, true],
  // A popup is there until the end of the day, unless the text names a zone.
  [{ end_at: '2027-03-01 08:00:00' }, true],
  [{ end_at: '2027-03-01T08:00:00.000Z' }, false],
  [{ slot_id: 'almanac_banner', end_at: '2027-03-01' }, true],
  [{ slot_id: 'almanac_banner', end_at: '2027-03-01 08:00:00' }, false],
  [{ slot_id: 'elsewhere' }, false],
])('in the evening of 1 March, a notice with %j: %s', async (values, isShown) => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 3, 1, 23, 59) });
  const config = { ad_list: [null, { title: '无处' }, { ...popup, ...values }] };
  await device.preferences.write({
    remote_config_v1: JSON.stringify(config),
    remote_ad_first_launch_completed_v1: true,
  });
  const { startupPopupSlot, almanacBanner } = await startApp(device);
  expect((startupPopupSlot ?? almanacBanner) !== null).toBe(isShown);
});

test('of several banners one stays for the whole day, and others have their days', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 3, 1) });
  await device.preferences.write({
    remote_config_v1: JSON.stringify({ ad_list: [banner('a'), banner('b')] }),
    remote_ad_first_launch_completed_v1: true,
    remote_almanac_banner_selection_seed_v1: '62a_linux',
  });
  const days: string[] = [];
  for (let day = 0; day < 8; day++) {
    const morning = (await startApp(device)).almanacBanner?.id;
    device.clock.advance(23 * 3_600_000);
    expect((await startApp(device)).almanacBanner?.id).toBe(morning);
    device.clock.advance(3_600_000);
    days.push(morning ?? '');
  }
  expect(new Set(days)).toEqual(new Set(['a', 'b']));
});
