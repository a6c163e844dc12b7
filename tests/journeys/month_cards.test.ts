import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { swipe } from '../harness/swipe.ts';

test('the cards follow the chosen day, and are still being arranged after a look at another tab', async () => {
  const app = await startApp();
  const items = [
    { kind: 'almanac', size: 'large' },
    { kind: 'date', size: 'medium' },
    { kind: 'agenda', size: 'medium' },
  ];
  const layout = JSON.stringify({ version: 2, calendarLast: false, items });
  const preferences = { onboarding_shown_v1: true, policiesAccepted: true, 'almanacWidgetLayout.v1': layout };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  const start = DateTime.wall(2027, 3, 11, 9);
  await addEvents(app.dataDir, [new CalendarEvent({ title: '体检', start })]);
  await app.restart();
  const page = await openPage({ app, hasOwnClock: true, ...phone, height: 1400 });
  await page.clock.install({ time: '2027-03-10T10:00:00' });
  await page.reload();
  const card = (name: string) => page.getByRole('region', { name });
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  // A card that the user has turned to another day stays there.
  await card('老黄历').getByText('二月初三').waitFor();
  await button('后一天黄历').tap();
  await button('后一天黄历').tap();
  await swipe(page, [300, 1050], [100, 1050]);
  await card('日期信息').getByText('3月11日').waitFor();
  await card('当日日程').getByText('体检').waitFor();
  await card('老黄历').getByText('二月初五').waitFor();

  const focused = () =>
    page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);
  await button('管理卡片').press('Enter');
  await button('完成编辑').waitFor();
  expect(await focused()).toBe('完成');
  expect(await button('新建').count()).toBe(0);
  // Chromium takes a tap right after a swipe for the end of that.
  await button('待办').click();
  await button('新建').waitFor();
  await button('月历').click();
  await button('完成编辑').waitFor();
  expect(await button('新建').count()).toBe(0);
  await swipe(page, [300, 1050], [100, 1050]);
  await button('完成编辑').press('Enter');
  await button('新建').waitFor();
  expect(await focused()).toBe('编辑卡片');
  // The back gesture ends the editing, too, and not the app.
  await button('管理卡片').press('Enter');
  await button('完成编辑').waitFor();
  await page.goBack();
  await button('新建').waitFor();
  expect(await page.getByText('再按一次退出').count()).toBe(0);
  await card('日期信息').getByText('3月11日').waitFor();
});
