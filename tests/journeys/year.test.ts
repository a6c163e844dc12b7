import { expect, test } from 'vitest';
import { desktop, openPage, startApp } from '../harness/journey.ts';

test('the chosen day comes along through the years, and a press on a month opens it', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  await page.clock.install({ time: new Date('2028-02-29T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  const title = page.getByRole('heading', { level: 1 });
  await title.getByRole('button').click();

  // Years that are drawn meanwhile move nothing.
  const march = page.getByRole('button', { name: '打开2028年3月' });
  await march.hover();
  const before = await march.boundingBox();
  await page.getByRole('table', { name: '2027年12月' }).waitFor({ state: 'attached' });
  expect(await march.boundingBox()).toEqual(before);

  await page.mouse.wheel(0, 600);
  await expect.poll(() => title.innerText()).toBe('2029年');
  await page.setViewportSize({ width: 320, height: 640 });
  await page.getByRole('button', { name: '切换视图' }).waitFor();
  expect(await title.innerText()).toBe('2029年');
  const header = page.locator('header', { has: title });
  expect(await header.evaluate(({ clientHeight }) => clientHeight), 'all in one line').toBe(56);
  await page.setViewportSize(desktop);
  await page.getByRole('radio', { name: '日', exact: true }).click();
  await page.getByText('2月28日').first().waitFor();

  await page.getByRole('radio', { name: '年', exact: true }).click();
  await page.getByRole('button', { name: '下一页' }).click();
  await page.getByRole('button', { name: '打开2030年3月' }).click();
  await expect.poll(() => title.innerText()).toMatch(/2030年\s*3月/);
  const chosen = page.getByRole('gridcell', { selected: true });
  expect(await chosen.getAttribute('aria-label')).toMatch('2030年3月1日');
});
