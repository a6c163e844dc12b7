import { mkdtemp, writeFile, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, test, expect } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('look', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(dataFolder, { recursive: true }));
  const notice = { enabled: true, jump_url: 'https://example.com', title: '年历已上架', text: '把新的一年挂在墙上', badge: '新年' };
  await writeFile(join(dataFolder, 'config.json'), JSON.stringify({ ad_list: [{ ...notice, slot_id: 'almanac_banner' }, { ...notice, slot_id: 'almanac_banner', id: 'b', title: '第二条' }] }));
  await using service = await TestService.start({ dataFolder });
  const app = await startApp({ service: service.address });
  const first = await openPage({ app, ...phone });
  await first.getByRole('button', { name: '同意并继续' }).click();
  const t = Date.now();
  await expect.poll(() => readFile(join(app.dataDir, 'preferences.json'), 'utf8'), { timeout: 20000 }).toContain('remote_config_v1');
  console.log('first launch done after', Date.now() - t);
  await first.close();
  await app.restart();
  const page = await openPage({ app, ...phone });
  await page.waitForTimeout(2500);
  await page.screenshot({ path: `/tmp/notice_look_phone_1.png` });
  await page.mouse.move(200, 600); await page.mouse.wheel(0, 500);
  await page.waitForTimeout(1000);
  await page.screenshot({ path: `/tmp/notice_look_phone_2.png` });
}, 60000);
