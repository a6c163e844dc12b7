import { expect, test } from 'vitest';
import { openPage, startApp, tabOpened } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('Corvi助手 helps with a note, and takes what was copied elsewhere', async () => {
  const abilities = { ai_model: true, ai_speech: false, ai_pictures: false };
  // The declaration with await using stops the service when the test ends, also when it fails.
  await using service = await TestService.start({ abilities });
  service.assistant.answer('process-text', '<p>牛奶两箱</p>');
  const page = await openPage({
    app: await startApp({ demo: true, service: service.address }),
    hasOwnClock: true,
  });
  await page.clock.install({ time: '2027-01-06T10:00:00+08:00' });
  await page.reload();
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const help = async (skill: RegExp) => {
    await page.getByRole('main').getByRole('button', { name: 'Corvi助手' }).click();
    await page.getByRole('button', { name: skill }).click();
  };
  await press('同意并继续');
  await press('便签');
  await tabOpened(page);
  const openNote = (title: string) => page.getByText(title).filter({ visible: true }).first().click();
  await openNote('家庭采购清单');
  const text = page.getByRole('textbox', { name: '便签内容' });
  await text.getByText('鸡蛋 1 盘').waitFor();
  // Taken only when the note's text is there. HTML is compared rather than text, so undoing must
  // bring back the formatting, too.
  const before = await text.innerHTML();
  await help(/^润色/);
  await press('替换原文');
  await expect.poll(() => text.innerText()).toBe('牛奶两箱');
  await press('撤销');
  // Opening another note and coming back shows that the undone state belongs to the note, not just
  // to what was on the screen.
  await openNote('产品周会纪要');
  await text.getByText('阿林').waitFor();
  await openNote('家庭采购清单');
  await expect.poll(() => text.innerHTML()).toBe(before);

  await openNote('产品周会纪要');
  await help(/^提取待办/);
  await press('取消全选');
  await page.getByRole('checkbox', { name: /阿林/ }).click();
  await page.getByRole('button', { name: '确认', exact: true }).dblclick();
  await press('关闭');
  await press('待办');
  await page
    .getByRole('button', { name: /^收集箱/ })
    .first()
    .click();
  const todo = page.getByText('阿林：整理').filter({ visible: true });
  await expect.poll(() => todo.count()).toBe(1);

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await press('设置');
  await press('智能设置');
  const isWatched = page.getByRole('switch', { name: '自动监听剪贴板' });
  await isWatched.click();
  await expect.poll(() => isWatched.isChecked()).toBe(true);
  await page.keyboard.press('Escape');
  await press('月历');
  await press('新建日程');
  const title = page.getByRole('textbox', { name: '日程标题' });
  await title.pressSequentially('买');
  await page.evaluate(() => navigator.clipboard.writeText('周五下午3点和李姐看房'));
  // The window does not really lose and regain the focus here, so the event is sent by hand after
  // the copying.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  const accept = page.getByRole('button', { name: '在 AI 中使用' });
  await accept.waitFor();
  await page.keyboard.type('票');
  await accept.click();
  const field = page.getByRole('textbox', { name: '输入任何问题' });
  await expect.poll(() => field.inputValue()).toBe('周五下午3点和李姐看房');
  await page.keyboard.press('Escape');
  await field.waitFor({ state: 'detached' });
  // Typed without naming a field, so the letters go wherever the focus is. The title gets 买, then
  // 票 while the offer is shown, then 去 after the panel has closed: 买票去 proves that the offer took
  // no key and that the focus came back.
  await page.keyboard.type('去');
  expect(await title.inputValue()).toBe('买票去');
});
