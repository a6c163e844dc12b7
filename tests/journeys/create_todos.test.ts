import { expect, test } from 'vitest';
import { openPage, openScreen, startApp } from '../harness/journey.ts';

test('several todos are typed in a row by keyboard, with sub-tasks, and one is changed', async () => {
  const page = await openPage({ app: await startApp(), width: 1440 });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const create = page.getByRole('button', { name: '新建日程' }).last();
  await create.focus();
  await page.keyboard.press('Enter');
  const [event, todo] = [page.getByLabel('日程标题'), page.getByLabel('待办标题')];
  await event.fill('买牛奶');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => todo.inputValue()).toBe('买牛奶');
  await page.keyboard.press('Tab');
  // This is added to 买牛奶, so Tab has to return to the title without selecting or replacing its
  // text.
  await page.keyboard.type('和面包');
  await expect.poll(() => todo.inputValue()).toBe('买牛奶和面包');
  await page.keyboard.press('Enter');
  await expect.poll(() => todo.inputValue()).toBe('');

  await page.keyboard.type('今天交房租');
  await page.getByRole('button', { name: '子任务' }).press('Enter');
  for (const text of ['转账', '查余额', '留收据']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  const subTasks = page.getByRole('list', { name: '子任务' });
  const handles = subTasks.getByRole('button', { name: '拖动排序' });
  // The key gives 查余额, 转账, 留收据; the drag then brings the last to the front: 留收据, 查余额, 转账. That is
  // the order saved below.
  await handles.nth(1).press('ArrowUp');
  await handles.nth(2).dragTo(handles.nth(0));
  // Neither the form nor the order heeds a move that was called off.
  await handles.nth(0).hover();
  await page.mouse.down();
  await handles.nth(2).hover({ force: true });
  await page.keyboard.press('Escape');
  await page.mouse.up();
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });

  const day = page.getByRole('region', { name: '当天日程' });
  await day.getByRole('button', { name: '交房租' }).click();
  await handles.nth(0).press('ArrowDown');
  await expect
    .poll(() => subTasks.getByRole('listitem').allInnerTexts())
    .toEqual(['查余额', '留收据', '转账']);
  // The key is sent to the page, not to a handle, so it works only if focus went along with 留收据 to
  // the second place.
  await page.keyboard.press('ArrowDown');
  await expect
    .poll(() => subTasks.getByRole('listitem').allInnerTexts())
    .toEqual(['查余额', '转账', '留收据']);
  await page.getByRole('button', { name: '编辑' }).click();
  const texts = subTasks.getByRole('textbox');
  // The entries are text fields now, and what they hold is in their value, not in the inner text
  // read above.
  await expect
    .poll(() => texts.evaluateAll(all => all.map(field => Reflect.get(field, 'value'))))
    .toEqual(['查余额', '转账', '留收据']);
  await page.getByRole('dialog').getByRole('checkbox', { name: '交房租' }).click();
  await page.getByRole('dialog').getByRole('textbox').first().fill('交一月房租');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await day.getByRole('checkbox', { name: '交一月房租', checked: true }).waitFor();

  // In the month the circle of a todo is small: a press at the edge of the bar will do.
  const bar = page.getByRole('listitem', { name: /^待办，已完成，交一月房租/ });
  // x: -3 lies three pixels left of the checkbox, so force skips Playwright's check that the
  // checkbox itself receives the press.
  await bar.getByRole('checkbox').click({ position: { x: -3, y: 13 }, force: true });
  await day.getByRole('checkbox', { name: '交一月房租', checked: false }).waitFor();
});

test('a sub-task that is held at the edge of its list goes on to the end', async () => {
  const page = await openScreen('todo_form/新建');
  await page.getByRole('button', { name: '子任务' }).click();
  for (const text of ['一', '二', '三', '四', '五', '六', '七']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  const list = page.getByRole('list', { name: '子任务' });
  const handles = list.getByRole('button', { name: '拖动排序' });
  await handles.first().hover();
  await page.mouse.down();
  const { x = 0, y = 0, width = 0, height = 0 } = (await list.boundingBox()) ?? {};
  // The pointer rests ten pixels above the lower edge, with the button still down, and the list
  // has to scroll by itself.
  await page.mouse.move(x + width - 20, y + height - 10, { steps: 5 });
  // What is left below scrollTop equals the visible height only at the end: a list 200 high with
  // 300 of content gets there at scrollTop 100.
  await expect
    .poll(() => list.evaluate(({ scrollTop, scrollHeight }) => scrollHeight - scrollTop))
    .toBe(height);
  await page.mouse.move(x + width - 20, y + height + 20);
  await page.mouse.up();
  await expect.poll(() => list.getByRole('textbox').last().inputValue()).toBe('一');
});
