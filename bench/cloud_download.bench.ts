import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { openWindow } from '../host/testing/open_window.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { type SyncEntityType, syncDataTypeCodes } from '../src/app_state/enumerations.ts';
import { AppSettings } from '../src/app_state/settings/app_settings.ts';
import { UserManager } from '../src/cloud/session/user_manager.ts';
import { Note } from '../src/notes/store/note.ts';
import { RecordCategory } from '../src/trackers/data/record_category.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { CloudDevice } from '../tests/harness/cloud_device.ts';
import { sentForm, TestService } from '../tests/servers/test_service.ts';
import { measureFramesHere } from './frames.ts';
import type { Bench } from './harness.ts';
import { manyRecords } from './many_records.ts';
import { manyTodos } from './many_todos.ts';

const anna = 'anna@example.com';
const perRequest = 50;

type Stored = readonly (readonly [SyncEntityType, readonly { readonly id: string }[]])[];

/** Whether the window draws while a new device fetches what an account has. */
export const bench: Bench = async () => {
  await measureDownload('10,000 todos come into the month', ({ device }) => {
    const todos = manyTodos(device.clock.today);
    return [['todo', [...todos, ...todos.map(todo => todo.copyWith({ id: `b${todo.id}` }))]]];
  });
  const records = ({ device }: CloudDevice): Stored => {
    const all = manyRecords(device.clock.today).map((record, id) => record.copyWith({ id: `${id}` }));
    const items = [...new Set(all.map(({ name }) => name))].map(name => new RecordCategory({ name }));
    return [
      ['recordCategory', items],
      ['record', all],
    ];
  };
  await measureDownload('20,000 tracker records come into the month', records);
  await measureDownload('20,000 tracker records come into their list', records, page =>
    page.getByRole('button', { name: '追踪', exact: true }).click(),
  );
  const line = '<p>一行不长不短的正文，<strong>带一点</strong>格式</p>';
  const notes = Array.from(
    { length: 1_000 },
    (_, id) => new Note({ id: `${id + 1}`, title: `${id}`, content: line.repeat(20) }),
  );
  await measureDownload(
    '1,000 notes come into their list',
    () => [['note', notes]],
    page => page.getByRole('button', { name: '便签', exact: true }).click(),
  );
};

async function measureDownload(
  name: string,
  make: (device: CloudDevice) => Stored,
  look: (page: Page) => Promise<unknown> = async () => {},
): Promise<void> {
  await using service = await TestService.start();
  const token = await service.signUp(anna, 'secret');
  await fill(service, token, make);

  const app = await startApp({ service: service.address });
  const device = await openWindow(app.url);
  const settings = new AppSettings(device.preferences, device.clock);
  const users = new UserManager({ device, address: service.address, settings, effects: noEffects });
  const fields = { email: anna, password: sentForm('secret') };
  await users.applySignInResponse(await service.ask('POST /user/login/email', fields));
  await device.preferences.write({ policiesAccepted: true });
  await app.restart();

  // The page is drawn before the first list comes.
  service.fault('late', { path: '/sync/batch_pull', times: 1, seconds: 8 });
  const page = await openPage({ app });
  await look(page);
  await page.waitForTimeout(5_000);
  await measureFramesHere(page, name, () => page.waitForTimeout(25_000));
  await page.close();
  await app.stop();
}

async function fill(
  service: TestService,
  token: string,
  make: (device: CloudDevice) => Stored,
): Promise<void> {
  await using device = await CloudDevice.start(service);
  for (const [entityType, records] of make(device)) {
    const kind = device.engine.kindOf(entityType);
    const items = records.map(record => {
      const item = kind?.toPushItem(record, null);
      return { id: 0, client_id: item?.clientId, is_delete: 0, data: JSON.stringify(item?.data) };
    });
    // With a cursor ahead of all rows, nothing has to be pulled in between.
    const cursor = Math.floor(Date.now() / 1000) + 3600;
    const push = `POST /sync/push?data_type=${syncDataTypeCodes[entityType]}&last_server_time=${cursor}`;
    for (let first = 0; first < items.length; first += perRequest) {
      const { errcode } = await service.ask(push, { data: items.slice(first, first + perRequest) }, token);
      if (errcode !== 0) throw new Error(`Not stored: ${errcode}`);
      // The service takes 400 requests in ten seconds.
      await wait(30);
    }
  }
}
