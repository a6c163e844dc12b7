/*
 * Exports one calendar through its menu and compares the downloaded file character by character.
 * The only event is a monthly one that lasts all day, so the table has a heading and a single row.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { at, ruleOf } from '../../src/events/series/fixtures/series.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('a calendar is saved as a table from its menu', async () => {
  const app = await startApp();
  const recurrence = ruleOf({ frequency: 'monthly' });
  await addEvents(app.dataDir, [
    new CalendarEvent({
      ...{ title: '交房租', start: at('2027-01-01'), allDay: true, recurrence },
      categoryId: 'default_category_family',
    }),
  ]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByText('我的日历').click();
  await page.getByRole('button', { name: '管理家庭' }).click();
  await page.getByRole('menuitem', { name: '导出' }).click();
  await page.getByText('CSV（表格）').click();
  // The wait begins before the click, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: '导出', exact: true }).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^cvcal_家庭_\d{8}\.csv$/);
  // The text starts with a byte order mark, and CRLF separates the rows without ending the last
  // one. Place and description are empty, which gives the three commas in a row.
  expect(await readFile(await file.path(), 'utf8')).toBe(
    '\ufeff标题,开始时间,结束时间,全天,地点,描述,循环\r\n交房租,2027-01-01,2027-01-01,是,,,每1月',
  );
});
