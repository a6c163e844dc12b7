import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

async function openSamples(): Promise<Page> {
  return openScreen('controls/分段与下拉');
}

test('a switcher works by keyboard, and its menu holds what has no room', async () => {
  const page = await openSamples();
  const switchers = page.getByRole('radiogroup', { name: '待办分组' });
  const narrow = switchers.nth(2);
  const choices = () => narrow.getByRole('radio').evaluateAll(found => found.map(one => one.ariaLabel));
  await expect.poll(choices).toEqual(['日期', '优先级', '清单', '标签']);

  await narrow.getByRole('radio', { name: '日期' }).focus();
  await page.keyboard.press('ArrowRight');
  expect(await narrow.getByRole('radio', { name: '优先级' }).isChecked()).toBe(true);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('menuitemradio', { name: '四象限' }).click();
  expect(await switchers.first().getByRole('radio', { name: '四象限' }).isChecked()).toBe(true);
  expect(await choices()).toEqual(['日期', '优先级', '四象限']);
});

test('tabs and their pages move together', async () => {
  const page = await openSamples();
  const tabs = page.getByRole('tablist', { name: '日期计算' });
  const chosen = () => tabs.locator('[aria-selected=true]').innerText();
  await tabs.getByRole('tab', { name: '日期间隔' }).focus();
  await page.keyboard.press('End');
  expect(await chosen()).toBe('公农历换算');

  const shown = page.getByRole('tabpanel', { name: '公农历换算' });
  await expect.poll(() => shown.evaluate(panel => panel.getBoundingClientRect().left)).toBeLessThan(100);
  await shown.hover();
  await page.mouse.wheel(-300, 0);
  await expect.poll(chosen).toBe('日期推算');
});
