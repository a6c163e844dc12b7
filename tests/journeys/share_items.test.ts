import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';
import { catchLinks } from '../harness/opened_links.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

test('picked over several visits, items reach friends as the switches allow', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const openedLink = await catchLinks();
  const app = await startApp({ service: service.address });
  const settings = { policiesAccepted: true, onboarding_shown_v1: true, calendar_view_cache: 'list' };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(settings));
  const start = DateTime.wall(2027, 1, 6, 19);
  const [location, description] = ['东门', '密码是 4711'];
  await addEvents(app.dataDir, [
    new CalendarEvent({ title: '晚饭', start, location, description }),
    new CalendarEvent({ title: '合唱', start, recurrence: new RecurrenceRule({ frequency: 'weekly' }) }),
  ]);
  await app.restart();
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-01-06T10:00:00') });
  await page.reload();
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const share = async (title: string, index: number) => {
    await page.getByRole('listitem').filter({ hasText: title }).nth(index).click({ button: 'right' });
    await page.getByRole('menuitem', { name: '分享' }).click();
  };

  await page.getByRole('radio', { name: '日程', exact: true }).click();
  await share('晚饭', 0);
  await page.getByPlaceholder('请输入手机号或邮箱').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('登录后可创建分享').waitFor();
  await share('合唱', 1);
  await signIn(page);
  await page.getByText('2 个日程').waitFor();
  await page.keyboard.press('Escape');
  await page.setViewportSize(phone);
  await button('更多日程操作（已选2条）').waitFor();
  await page.setViewportSize(desktop);

  await button('分享日程').click();
  await button('继续添加').click();
  const dinner = page.getByRole('button', { name: '晚饭', pressed: true });
  await dinner.click();
  await button('分享 1 个').waitFor();
  await page.getByRole('button', { name: '晚饭', pressed: false }).click();
  await dinner.waitFor();
  await button('分享 2 个').click();
  // The service has a clock of its own.
  await page.getByText('长期', { exact: true }).click();
  await button('创建分享').click();
  await page.getByText('这个链接只能在这台电脑上打开').waitFor();
  await button('复制链接').click();
  await page.getByText('链接已复制').waitFor();
  await button('分享管理').click();
  await expect.poll(openedLink).toContain('/share/center?key=');
  await button('关闭').click();
  await button('新建日程').waitFor();

  await page.context().grantPermissions(['clipboard-read']);
  const address = await page.evaluate(() => navigator.clipboard.readText());
  const shown = await (await fetch(address)).text();
  expect(shown).toContain('东门');
  expect(shown).toContain('2027年1月6日 – 1月13日');
  expect(shown).not.toContain('4711');
});
