import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

const looks = process.env.LOOKS;

test('look', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const app = await startApp({ service: service.address });
  const preferences = { policiesAccepted: true, onboarding_shown_v1: true };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  const now = new Date();
  const today = DateTime.wall(now.getFullYear(), now.getMonth() + 1, now.getDate());
  const events = Array.from({ length: 30 }, (_, i) => new CalendarEvent({
    id: `e${i}`, title: i === 1 ? '第三季度产品与市场联合发布筹备组全体会议（含外部合作方的全部议程与行程安排）' : `活动 ${i}`,
    location: i % 3 ? '二楼会议室' : null, description: i % 2 ? '带上笔记本\n和上次的记录' : null,
    start: today.addDays(Math.floor(i / 4)).with({ hour: 9 + (i % 4) * 2 }), end: today.addDays(Math.floor(i / 4)).with({ hour: 10 + (i % 4) * 2 }),
  }));
  await addEvents(app.dataDir, events);
  await app.restart();
  let isSignedIn = false;
  for (const [name, size] of Object.entries({ phone, wide: {} })) for (const colorScheme of ['light', 'dark'] as const) {
    const page = await openPage({ app, colorScheme, ...size });
    page.setDefaultTimeout(6000);
    const shot = async (n: string) => { await page.waitForTimeout(500); await page.screenshot({ path: `${looks}/${name}-${colorScheme}-${n}.png` }); };
    try {
    if (name === 'phone') {
      await page.getByRole('button', { name: '日历', exact: true }).or(page.getByRole('tab', { name: '日程' })).first().click({timeout: 3000}).catch(() => {});
      await shot('0');
      await page.getByRole('button', { name: '更多操作' }).click();
      await shot('0menu');
      await page.getByText('分享日程').click();
    } else { await shot('0'); await page.getByRole('button', { name: '分享日程' }).click(); }
    await page.getByText('选择后分享').waitFor();
    await shot('1picking');
    for (const text of ['活动 0', /^第三季度/]) await page.getByRole('button', { name: text }).first().click();
    await shot('2picked');
    await page.getByText('分享 2 个').click();
    if (!isSignedIn) {
      await page.getByPlaceholder('请输入手机号或邮箱').fill('anna@example.com');
      await page.getByRole('button', { name: '继续', exact: true }).click();
      await page.getByPlaceholder('请输入登录密码').fill('secret1');
      await page.getByRole('checkbox').check();
      await page.getByRole('button', { name: '登录', exact: true }).click();
      isSignedIn = true;
    }
    await page.getByText('创建分享').waitFor();
    await shot('3form');
    await page.getByText('显示备注').click();
    await page.getByText('已选日程').scrollIntoViewIfNeeded();
    await page.getByText('活动 0', {exact:true}).last().scrollIntoViewIfNeeded();
    await shot('4formend');
    await page.getByText('创建分享').click();
    await page.getByText('分享已创建').waitFor();
    await shot('5created');
    await page.getByText('复制链接').click();
    await shot('6copied');
    } catch (error) { await shot('failed'); console.log(String(error)); }
    await page.close();
  }
}, 180_000);
