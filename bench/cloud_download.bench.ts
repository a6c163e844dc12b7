import { openWindow } from '../host/testing/open_window.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { AppSettings } from '../src/app_state/settings/app_settings.ts';
import { UserManager } from '../src/cloud/session/user_manager.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { CloudDevice } from '../tests/harness/cloud_device.ts';
import { sentForm, TestService } from '../tests/servers/test_service.ts';
import { measureFramesHere } from './frames.ts';
import type { Bench } from './harness.ts';
import { manyTodos } from './many_todos.ts';

const anna = 'anna@example.com';
const perRequest = 50;

/** Whether the window draws while a new device fetches 10,000 todos. */
export const bench: Bench = async () => {
  await using service = await TestService.start();
  const token = await service.signUp(anna, 'secret');
  const count = await fill(service, token);

  const app = await startApp({ service: service.address });
  const device = await openWindow(app.url);
  const settings = new AppSettings(device.preferences, device.clock);
  const users = new UserManager({ device, address: service.address, settings, effects: noEffects });
  const fields = { email: anna, password: sentForm('secret') };
  await users.applySignInResponse(await service.ask('POST /user/login/email', fields));
  await device.preferences.write({ policiesAccepted: true });
  await app.restart();

  // The month is drawn before the first one comes.
  service.fault('late', { path: '/sync/batch_pull', times: 1, seconds: 8 });
  const page = await openPage({ app });
  await page.waitForTimeout(5_000);
  await measureFramesHere(page, `${count} todos come into the month`, () => page.waitForTimeout(25_000));
  await page.close();
  await app.stop();
};

async function fill(service: TestService, token: string): Promise<number> {
  await using device = await CloudDevice.start(service);
  const kind = device.engine.kindOf('todo');
  const todos = manyTodos(device.device.clock.today);
  const items = ['a', 'b'].flatMap(half =>
    todos.map(todo => {
      const item = kind?.toPushItem(todo, null);
      return { id: 0, client_id: `${half}${todo.id}`, is_delete: 0, data: JSON.stringify(item?.data) };
    }),
  );
  // Everything is known there, so that nothing has to be pulled in between.
  const push = `POST /sync/push?data_type=2&last_server_time=${Math.floor(Date.now() / 1000) + 3600}`;
  for (let first = 0; first < items.length; first += perRequest) {
    const { errcode } = await service.ask(push, { data: items.slice(first, first + perRequest) }, token);
    if (errcode !== 0) throw new Error(`Not stored: ${errcode}`);
  }
  return items.length;
}
