import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { allAbilities } from '../../platform/device.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { createServices } from './app_services.ts';
import { keepStoredData } from './stored_data.ts';

test('who has no account hears at the second start, and only then, that the browser may clear the data', async () => {
  await using device = await createTestDevice({ abilities: { ...allAbilities, keepsData: false } });
  const start = async (isKept: boolean) => {
    const page = { isVisible: new ValueNotifier(true), vibrate() {} };
    const services = createServices(device, page, new OpenedPages());
    keepStoredData(services, async () => isKept);
    for (const { run } of services.get(appMomentsKey).tasksAt('started')) await run();
    return services.get(toastCenterKey).toast.value?.text;
  };
  expect(await start(true)).toBeUndefined();
  expect(await start(false)).toBeUndefined();
  expect(await start(false)).toContain('登录账号后才不会丢失');
  expect(await start(false)).toBeUndefined();
});
