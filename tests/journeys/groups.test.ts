/*
 * Works on lists of groups and tags with mouse and keyboard: dragging, colouring, deleting and
 * editing. The first test is one chain, in which each step relies on the order that the last one
 * left behind. The list is therefore compared after each move, before rows are addressed by their
 * index again.
 */
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('groups are put in order, coloured and deleted where they are listed', async () => {
  const page = await openScreen('groups/列表旁');
  const groups = page.getByRole('region', { name: '分组' }).getByRole('listitem');
  // Two characters tell the groups apart and leave out whatever else a row shows.
  const namesOf = async () => (await groups.allInnerTexts()).map(text => text.slice(0, 2)).join(' ');
  await expect.poll(namesOf).toBe('默认 工作 周报 第三 旅行 家里');

  await groups.nth(4).hover();
  await page.mouse.down();
  // 旅行 is led over 周报 to the upper edge of 工作, so it lands before it. Force skips the check that
  // nothing covers the target.
  await groups.nth(2).hover({ force: true });
  await groups.nth(1).hover({ force: true, position: { x: 40, y: 4 } });
  await page.mouse.up();
  await expect.poll(namesOf).toBe('默认 旅行 工作 周报 第三 家里');

  // A group that is dragged a little too far goes to the last place.
  await groups.nth(1).hover();
  await page.mouse.down();
  await groups.nth(3).hover({ force: true });
  const last = (await groups.last().boundingBox()) ?? expect.fail();
  await page.mouse.move(last.x + 40, last.y + last.height + 12);
  await page.mouse.up();
  await expect.poll(namesOf).toBe('默认 工作 周报 第三 家里 旅行');

  // 工作 is at index 1 again, because 旅行 has gone to the end.
  await groups.nth(1).click({ button: 'right' });
  await page.getByRole('radio', { name: '颜色 #9C27B0' }).click({ force: true });
  await page.getByRole('menu').waitFor({ state: 'detached' });

  await groups.nth(1).getByRole('button', { name: '管理工作' }).click();
  // The colour was chosen in the context menu; here it has to be the checked one in the other menu
  // too.
  await expect
    .poll(() => page.getByRole('radio', { checked: true }).getAttribute('aria-label'))
    .toBe('颜色 #9C27B0');
  await page.getByText('删除分组').click();
  await page.getByText('删除「工作」后，便签会保留并归入上一级分组。').waitFor();
  await page.getByRole('button', { name: '删除' }).click();
  await expect.poll(namesOf).toBe('默认 周报 第三 家里 旅行');
});

test.each(['mouse', 'keyboard'])('the menu of a narrow window edits a tag by %s', async by => {
  const page = await openScreen('groups/筛选菜单');
  if (by === 'mouse') await page.getByRole('button', { name: '编辑标签「读书」' }).click();
  else {
    await page.getByRole('menuitemradio', { name: '读书' }).focus();
    // Tab leads from the tag to the button that edits it.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
  }
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await page.getByText('编辑标签「读书」').waitFor();
});

test('a tag that the mouse presses long is edited, and not chosen', async () => {
  const page = await openScreen('groups/列表旁');
  const tag = page.getByRole('button', { name: '标签 读书' });
  await tag.hover();
  await page.mouse.down();
  // The mouse stays down until the editor appears, so the wait itself is the long press.
  await page.getByText('编辑标签「读书」').waitFor();
  await page.mouse.up();
  // A trial waits until the tag could be clicked but does not click it.
  await tag.click({ trial: true });
  expect(await tag.getAttribute('aria-pressed')).toBe('false');
});
