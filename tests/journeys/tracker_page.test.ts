import { expect, test } from 'vitest';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';

test('whoever comes back finds the list where they left it, also in a narrow window', async () => {
  const page = await openPage({ app: await startApp({ demo: true }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const openTab = (name: string) =>
    page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true }).click();
  const coffee = page.getByRole('listitem').getByRole('button', { name: '咖啡', exact: true });
  const detail = page.getByRole('region', { name: '咖啡' });
  const isInSight = async () => {
    const { y = -1 } = (await coffee.boundingBox()) ?? {};
    return y > 0 && y < 800;
  };
  await openTab('追踪');
  await page.getByRole('button', { name: '标签 财务' }).waitFor();
  // Rows that come next are drawn before somebody scrolls to them.
  const drawnRows = () => page.locator('li[data-row]').count();
  await expect.poll(drawnRows).toBeGreaterThan(16);

  await page.locator('header').getByRole('button', { name: '搜索' }).click();
  const search = page.getByRole('textbox', { name: '搜索追踪' });
  await search.press('Escape');
  await search.waitFor({ state: 'detached' });
  const focused = page.locator('li[data-row] button:focus');
  const first = await focused.innerText();
  await page.keyboard.press('ArrowDown');
  expect(await focused.innerText()).not.toBe(first);
  expect(await isInSight()).toBe(false);
  await coffee.click();
  await detail.waitFor();

  await openTab('日程');
  await detail.waitFor({ state: 'hidden' });
  await openTab('追踪');
  await detail.waitFor();
  expect(await isInSight()).toBe(true);

  await page.setViewportSize(phone);
  // The keyboard does not lead to what the tracker lies over.
  const tabOfNotes = page.locator('nav').getByText('便签');
  const canFocus = () =>
    tabOfNotes.evaluate(text => {
      const tab = text.closest('button');
      tab?.focus();
      return document.activeElement === tab;
    });
  await expect.poll(canFocus).toBe(false);
  await page.getByRole('button', { name: '返回列表' }).click();
  await expect.poll(isInSight).toBe(true);
  expect(await canFocus()).toBe(true);

  await page.setViewportSize(desktop);
  await expect.poll(drawnRows).toBeGreaterThan(16);
});
