import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('what Corvi助手 proposes is changed in its form, stored once, found again and opened', async () => {
  const page = await openPage({ app: await startApp() });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const list = page.getByRole('log');
  const field = page.getByRole('textbox', { name: '输入任何问题' });
  const ask = async (text: string) => {
    await field.fill(text);
    await press('发送');
  };
  /** Adds a text to the title in the form that is open. */
  const addToTitle = async (text: string) => {
    // The text is inserted at the cursor, so that has to be moved to the end first. The form is
    // saved here as well, so a caller needs an open form each time.
    await page.getByRole('textbox', { name: '日程标题' }).press('End');
    await page.keyboard.insertText(text);
    await press('保存');
  };
  await press('同意并继续');
  await press('Corvi助手');
  await ask('明天下午3点和老王吃饭');
  await list.getByRole('button', { name: '和老王吃饭' }).click();
  await addToTitle('，他请客');
  await list.getByText('和老王吃饭，他请客').waitFor();
  // The changed title may stand on the page once only: the proposal is replaced, not joined by a
  // second one.
  expect(await page.getByText('他请客').count()).toBe(1);
  // Confirmed twice in quick succession. Closing and opening the panel then shows that the
  // proposal remembers being imported and cannot be confirmed again.
  await page.getByRole('button', { name: '确认', exact: true }).dblclick();
  await field.press('Escape');
  await list.waitFor({ state: 'detached' });
  await press('Corvi助手');
  expect(await page.getByRole('button', { name: '已导入' }).isDisabled()).toBe(true);

  await ask('把它改到下午4点');
  await list.getByText('已成功更新1个日程').waitFor();
  // The conversation still holds the earlier proposal with the same title, so the last match is
  // the item just updated.
  await list.getByRole('button', { name: '和老王吃饭' }).last().click();
  await press('编辑');
  await addToTitle('了');
  await list.getByText('他请客了').waitFor();
});

test('a language model cuts a repeating todo into steps, which are looked through and stay with it', async () => {
  const abilities = { ai_model: true, ai_speech: false, ai_pictures: false };
  await using service = await TestService.start({ abilities });
  service.assistant.answer('generate-checklist', { title: '晨跑', checklist: [{ content: '热身' }] });
  const app = await startApp({ demo: true, service: service.address });
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: '2027-01-06T10:00:00+08:00' });
  await page.reload();
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  // The earlier items of this name are done.
  await page.getByText('晨跑 5 公里').nth(2).click();
  await press('智能分解任务');
  await press('添加步骤');
  // Goes to the focused element, so the button before it has to put the cursor into the new step.
  await page.keyboard.insertText('拉伸');
  await press('导入');
  const steps = page.getByRole('list', { name: '子任务' }).getByRole('checkbox');
  await expect.poll(() => steps.count()).toBe(2);
  expect(await steps.last().getAttribute('aria-label')).toBe('拉伸');
});
