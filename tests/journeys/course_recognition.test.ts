import { test } from 'vitest';
import { sampleTable } from '../../src/courses/recognition/sample_table.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('the picture of a timetable is looked through, corrected, and becomes a term', async () => {
  await using service = await TestService.start();
  service.assistant.answer('table', sampleTable);
  const app = await startApp({ demo: true, service: service.address });
  const page = await openPage({ app });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  await press('工具箱');
  await press('课程表');

  const chooser = page.waitForEvent('filechooser');
  // The button is there once the service has said what it can do.
  await press('识别课表');
  const picture = { name: 'photo.png', mimeType: 'image/png', buffer: await page.screenshot() };
  await (await chooser).setFiles(picture);
  await page
    .getByRole('button', { name: /^高等数学A .+ 李建国 教一201$/ })
    .first()
    .waitFor();
  await page.getByRole('button', { name: /^体育（篮球）/ }).click();
  await page.getByRole('textbox', { name: '课程名称' }).fill('篮球');
  await press('保存');

  // This button is where 保存 stood: so soon after that, a press by mouse would be taken for a stray one.
  await page.getByRole('button', { name: '导入 12 门课程' }).press('Enter');
  await page.getByRole('textbox', { name: '学期名称' }).fill('计算机2班');
  await page.getByRole('button', { name: '保存', exact: true }).press('Enter');
  await page.getByText('已导入 12 门课程').waitFor();
  await page.getByRole('button', { name: /计算机2班，选择课程表/ }).waitFor();
  await page
    .getByRole('list', { name: /周一/ })
    .getByRole('button', { name: /^篮球 .+ 刘强 东操场/ })
    .first()
    .waitFor();
});
