/*
 * Ends a session from outside while a form is open in the page, and checks that the user is asked
 * about it and loses no text. The test signs in without the page, through a window on the same
 * app, and restarts the app so that the page begins with that session. From then on the service
 * and the page's clock drive what happens.
 */
import { expect, test } from 'vitest';
import { openWindow } from '../../host/testing/open_window.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { AppSettings } from '../../src/app_state/settings/app_settings.ts';
import { UserManager } from '../../src/cloud/session/user_manager.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { sentForm, TestService } from '../servers/test_service.ts';

const anna = 'anna@example.com';

test('a session that ends asks what to do, and the open form keeps what was typed', async () => {
  await using service = await TestService.start();
  const token = await service.signUp(anna, 'secret');
  const app = await startApp({ service: service.address });
  const device = await openWindow(app.url);
  const settings = new AppSettings(device.preferences, device.clock);
  const users = new UserManager({ device, address: service.address, settings, effects: noEffects });
  await users.applySignInResponse(
    await service.ask('POST /user/login/email', { email: anna, password: sentForm('secret') }),
  );
  await device.preferences.write({ policiesAccepted: true });
  await app.restart();

  const page = await openPage({ app, hasOwnClock: true });
  // With a clock of its own, the page can jump ten minutes ahead in one step. The reload makes it
  // start under that clock.
  await page.clock.install();
  await page.reload();
  await page.getByRole('button', { name: '新建日程' }).click();
  await page.getByLabel('日程标题').fill('牙医');
  // The request goes to the service directly, so the page has no part in the change that ends its
  // session and has to find out by itself.
  await service.ask(
    'POST /user/update/password',
    { type: 'password', old_password: sentForm('secret'), password: sentForm('new') },
    token,
  );
  // The machine sleeps.
  await page.clock.fastForward(600_000);
  const question = page.getByRole('alertdialog', { name: '登录已过期' });
  await question.getByText('未登录或登录已过期，请重新登录').waitFor();
  await question.getByRole('button', { name: '稍后处理' }).click();
  await page.getByText('云同步已暂停，请重新登录').waitFor();
  expect(await page.getByLabel('日程标题').inputValue()).toBe('牙医');
});
