import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { keepEveryKindOfData } from '../../../tests/harness/every_kind_of_data.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { SyncEntityType } from '../../app_state/enumerations.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { ChangeSender } from '../synced_kind.ts';
import { syncQueueManagerKey } from './sync_queue_manager.ts';

let device: TestDevice;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  await keepEveryKindOfData(device);
});
afterEach(() => device.dispose());

/** Starts the app once more. */
async function restart() {
  device = await device.reopen();
  const services = await startServices(device);
  const queue = services.get(syncQueueManagerKey);
  await queue.persistQueue();
  const file = await device.openFile('sync_queue.db');
  const waiting = async () => {
    const rows = await file.query('SELECT * FROM sync_queue ORDER BY entityType, entityId');
    return rows.map(({ entityType, entityId }) => ({ entityType, entityId }));
  };
  return { services, queue, file, waiting };
}

let lastId = 0;
const cloud: ChangeSender = {
  async send({ record, noteCreate }) {
    await noteCreate('');
    lastId++;
    const ids = { remoteId: String(lastId), syncId: lastId, groupDirty: false };
    return { isSent: true, record: Object.assign(Object.create(record), record, ids) };
  },
};

test('what was changed of any kind is queued, also when the queue was lost, until the cloud has it', async () => {
  const { file, waiting } = await restart();
  const queued = await waiting();
  expect(new Set(queued.map(({ entityType }) => entityType))).toEqual(new Set(SyncEntityType.values));

  await file.execute('DELETE FROM sync_queue');
  const again = await restart();
  expect(await again.waiting()).toEqual(queued);

  again.queue.addSender('cloud', cloud);
  // All settings are kept with other values than usual, so the sync is switched off.
  again.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  await expect.poll(again.waiting).toEqual([]);
  const last = await restart();
  expect([lastId, await last.waiting()]).toEqual([queued.length, []]);

  const calendars = last.services.get(calendarAccountManagerKey);
  const travel = calendars.findCalendarCategory('travel');
  await calendars.updateCategoriesAndSync(travel ? [travel] : [], calendar =>
    calendar.copyWith({ name: '旅途' }),
  );
  const changed = await restart();
  expect(await changed.waiting()).toEqual([{ entityType: 'category', entityId: 'travel' }]);
});
