/*
 * Drives the import of calendar files through its preview dialog, with small files made up from
 * bare titles. One test picks a file in the browser's chooser, changes its events in the preview,
 * imports them into a new calendar and undoes that as one batch. The other test hands files to the
 * running app one after another and checks which question or preview each of them meets. In both,
 * the number on the import button tells how many events the shown file still brings.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

/**
 * Each title serves as the UID too, so different titles make different events. They all start at
 * 9:00 on 8 January 2027, a day that the preview's month view shares with the empty 20th.
 */
function calendarFile(...titles: readonly string[]): string {
  const events = titles.map(
    title => `BEGIN:VEVENT\nUID:${title}\nSUMMARY:${title}\nDTSTART:20270108T090000\nEND:VEVENT\n`,
  );
  return `BEGIN:VCALENDAR\n${events.join('')}END:VCALENDAR\n`;
}

test('events of a file are changed in the preview, and come into the chosen calendar as they are there', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '添加日历' }).click();
  // The wait begins before the click that opens the chooser, and is only awaited further down.
  // Begun after the click, it could miss the event and run into its timeout.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('menuitem', { name: '通过文件导入' }).click();
  const buffer = Buffer.from(calendarFile('甲', '乙', '丙'));
  // This has to listen before the file is handed over, since the worker may start at once.
  const reader = page.waitForEvent('worker');
  await (await chooser).setFiles({ name: 'plan.ics', mimeType: 'text/calendar', buffer });
  // Without this worker the window reads the file as well, only slower.
  await reader;

  const preview = page.getByRole('dialog', { name: '导入日程' });
  const item = (title: string) => preview.getByRole('listitem').filter({ hasText: title });
  await item('甲').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '删除' }).click();
  await page.getByRole('button', { name: '删除', exact: true }).click();
  await item('甲').waitFor({ state: 'detached' });
  await item('乙').getByRole('button').click();
  await page.getByRole('button', { name: '编辑' }).click();
  const form = page.getByRole('dialog', { name: '编辑日程' });
  await form.getByPlaceholder('日程标题').fill('二');
  await form.getByRole('button', { name: '保存' }).click();
  await item('二').waitFor();
  // No event is made in the preview: it would not come in with the others.
  await preview.getByRole('radio', { name: '月', exact: true }).click();
  await preview
    .getByRole('gridcell', { name: /1月20日/ })
    .first()
    .click();
  const emptyDay = page.getByRole('dialog', { name: /1月20日/ });
  await emptyDay.getByText('这一天很空闲哦~').waitFor();
  // count() does not wait, so the text above must have come first: a dialog that is still empty
  // would have no buttons either.
  expect(await emptyDay.getByRole('button').count()).toBe(0);
  await page.keyboard.press('Escape');
  await preview.getByRole('button', { name: '日历：默认' }).click();
  await page.getByRole('menuitem', { name: '新建分类' }).click();
  await page.getByRole('textbox', { name: '日历名称' }).fill('私人');
  await page.getByRole('button', { name: '保存' }).click();
  await preview.getByRole('button', { name: '日历：私人' }).waitFor();
  // Three events less the deleted 甲 make two; the renamed one still counts.
  await preview.getByRole('button', { name: '导入（2）' }).click();
  await page.getByText('已成功导入 2 条日程').waitFor();
  await preview.waitFor({ state: 'hidden' });

  await page.getByRole('radio', { name: '日程', exact: true }).click();
  await page.getByRole('listitem').filter({ hasText: '丙' }).waitFor();
  // The pattern has the old titles and the new one, so 甲 would make it three if it came in after
  // all.
  expect(
    await page
      .getByRole('listitem')
      .filter({ hasText: /[甲乙二丙]/ })
      .count(),
  ).toBe(2);
  await page.getByRole('button', { name: '撤销' }).click();
  await page.getByRole('listitem').filter({ hasText: '丙' }).waitFor({ state: 'detached' });
});

test('a file that is opened with the app asks for what was typed, and the next one waits for its preview', async () => {
  const app = await startApp();
  // Each file is opened once: the same one within a second is taken for one press.
  const files = { a: ['早饭', '午饭'], b: ['晚饭'], c: ['夜宵'], d: ['下午茶'] };
  for (const [name, titles] of Object.entries(files)) {
    await writeFile(join(app.dataDir, `${name}.ics`), calendarFile(...titles));
  }
  const openFile = (name: string) => app.openLink(join(app.dataDir, `${name}.ics`));
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  const title = page.getByPlaceholder('日程标题');
  await title.fill('买票');
  // This file is only there to be turned down: the user stays in the form, and the typed title has
  // to survive.
  await openFile('d');
  await page.getByRole('button', { name: '继续编辑' }).tap();
  expect(await title.inputValue()).toBe('买票');

  await openFile('b');
  await page.getByRole('button', { name: '离开' }).tap();
  const preview = page.getByRole('dialog', { name: '导入日程' });
  await preview.getByText('晚饭').waitFor();
  // This file arrives while the preview of b is open. The button still says 1, for 晚饭 alone, and
  // only after that import does the preview show the two events of a.
  await openFile('a');
  await preview.getByRole('button', { name: '导入（1）' }).tap();
  await preview.getByText('午饭').waitFor();
  // A tap so soon after the last one, at the same place, would be the second of a double one.
  await preview.getByRole('button', { name: '导入（2）' }).press('Enter');
  await preview.waitFor({ state: 'hidden' });

  // Nobody has seen the next file yet when the page is loaded anew.
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  await title.fill('买票');
  await openFile('c');
  await page.getByRole('button', { name: '离开' }).waitFor();
  // The question is left unanswered here. After the reload the form is gone, and the preview of c
  // has to come up without a further call of openFile.
  await page.reload();
  await preview.getByText('夜宵').waitFor();
});
