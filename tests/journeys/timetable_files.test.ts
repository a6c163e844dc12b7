/*
 * The demo timetable is exported in four formats, each checked by its bytes or its name, and the
 * Excel file is then fed back to the app twice. A download is read into memory in the form that a
 * file chooser takes, so the workbook goes from export to import without a file of the test's own.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

async function openTimetable() {
  const page = await openPage({ app: await startApp({ demo: true }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '工具箱', exact: true }).click();
  await page.getByRole('button', { name: '课程表', exact: true }).click();
  return page;
}

async function chooseInMenu(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: '更多操作' }).click();
  await page.getByRole('menuitem', { name }).click();
}

/** The file that a format gives. */
async function exportAs(page: Page, format: string) {
  await page.getByRole('radio', { name: format, exact: true }).click();
  // The wait begins before the click; a download that started earlier than the wait would be
  // missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: '导出', exact: true }).click();
  const file = await download;
  await page.getByText('已保存').waitFor();
  // Name, type and content together are what setFiles accepts, so a result can be handed on as it
  // is.
  return { name: file.suggestedFilename(), mimeType: '', buffer: await readFile(await file.path()) };
}

test('a timetable goes out in each format, and comes in as a new term and into its own', async () => {
  const page = await openTimetable();
  await chooseInMenu(page, '导出课表');
  await page.getByRole('radio', { name: '竖版' }).click();
  const picture = await exportAs(page, '图片');
  // The size of a PNG stands at its beginning: twice that of a poster with ten periods.
  expect([picture.buffer.readUInt32BE(16), picture.buffer.readUInt32BE(20)]).toEqual([1680, 2376]);
  // The size in the header would be right for a blank picture too, but that would pack into far
  // fewer bytes.
  expect(picture.buffer.length).toBeGreaterThan(100_000);
  const pdf = await exportAs(page, 'PDF');
  expect(pdf.buffer.toString('latin1')).toMatch(/%%EOF\n$/);
  expect(pdf.buffer.length).toBeLessThan(1_000_000);
  expect((await exportAs(page, 'CSV')).name).toMatch(/_完整课程表\.csv$/);
  const workbook = await exportAs(page, 'Excel');
  await page.getByRole('button', { name: '关闭' }).click();

  const importAs = async (mode: string, message: string) => {
    const chooser = page.waitForEvent('filechooser');
    await chooseInMenu(page, '导入文件');
    await (await chooser).setFiles(workbook);
    await page.getByRole('radio', { name: mode }).click();
    await page.getByRole('button', { name: '确认导入' }).click();
    await page.getByText(message, { exact: true }).waitFor();
  };
  // The same file comes in twice. As a new term all 19 courses are added; merged into that term
  // they are recognised, so none is added and the total stays at 19 instead of 38.
  await importAs('新建学期', '已导入 19 门课程');
  await page.getByRole('button', { name: /（导入），选择课程表/ }).waitFor();
  await importAs('合并当前', '已导入 0 门课程，更新 19 门');
  await page.getByText('19 门', { exact: true }).waitFor();
});
