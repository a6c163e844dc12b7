import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('a new version is offered at the start and in 关于软件, and an urgent one cannot be put off', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(dataFolder, { recursive: true }));
  await using service = await TestService.start({ dataFolder });
  const offer = (type: number) =>
    writeFile(
      join(dataFolder, 'update.json'),
      JSON.stringify({ new_version: '9.9', type, url: 'https://example.com', logs: '更快了' }),
    );
  await offer(1);
  const app = await startApp({ service: service.address });
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const dialog = page.getByRole('dialog', { name: '发现新版本 v9.9' });
  await dialog.getByText('更快了').waitFor();
  await dialog.getByRole('button', { name: '稍后' }).click();
  await dialog.waitFor({ state: 'hidden' });

  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('button', { name: '关于软件' }).click();
  const version = page.getByRole('button', { name: /^版本/ });
  await version.waitFor();
  await offer(2);
  await version.click();
  await dialog.waitFor();
  await page.keyboard.press('Escape');
  await page.mouse.click(5, 5);
  expect(await dialog.getByRole('button').allInnerTexts()).toEqual(['前往下载']);
});
