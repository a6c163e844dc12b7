/*
 * Follows notices from a service to the page, and checks that a message lets presses through. The
 * service reads its notices from a config.json that is written before it starts. The app fetches
 * them on its first start and shows them on the next, so the test has to restart it in between.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('notices come from the second start on, and the page that one leads to stays open', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(dataFolder, { recursive: true }));
  const notice = { enabled: true, jump_url: 'cvcalendar://message?type=date_calc' };
  const notices = [
    { ...notice, slot_id: 'startup_popup', title: '算一算', button_text: '打开' },
    { ...notice, slot_id: 'almanac_banner', title: '年历' },
  ];
  await writeFile(join(dataFolder, 'config.json'), JSON.stringify({ ad_list: notices }));
  await using service = await TestService.start({ dataFolder });
  const app = await startApp({ service: service.address });
  const first = await openPage({ app, ...phone });
  await first.getByRole('button', { name: '同意并继续' }).click();
  // Waits until the fetched notices are stored. Only then does the missing banner prove that the
  // first start holds them back, and only then has the restart something to show.
  await expect
    .poll(() => readFile(join(app.dataDir, 'preferences.json'), 'utf8'))
    .toContain('remote_config_v1');
  expect(await first.getByRole('button', { name: '年历' }).count()).toBe(0);
  await first.close();

  await app.restart();
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '年历' }).waitFor();
  const popup = page.getByRole('dialog', { name: '算一算' });
  await popup.getByRole('button', { name: '打开' }).tap();
  // The popup has to go while the dialog that it led to stays, so its closing must not take the
  // new dialog along.
  await popup.waitFor({ state: 'hidden' });
  await page.getByRole('dialog', { name: '日期计算' }).waitFor();
});

test('a message keeps no press from what lies under it', async () => {
  const page = await openScreen('look/文字与控件');
  await page.getByRole('button', { name: '错误', exact: true }).click();
  const place = await page.getByRole('alert').boundingBox();
  if (!place) throw new Error('There is no message');
  const isMessage = ([x, y]: readonly [number, number]) =>
    document.elementFromPoint(x, y)?.closest('[role=alert]') !== null;
  // elementFromPoint passes over elements that take no pointer events. A point 8 pixels inside the
  // corner of the message therefore has to yield something outside it.
  expect(await page.evaluate(isMessage, [place.x + 8, place.y + 8] as const)).toBe(false);
});
