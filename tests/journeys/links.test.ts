/*
 * Opens the app's own links, both as the cause of its start and while it is running. They must
 * wait for the terms, act once, and ask before typed text is lost.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

const message = 'cvcalendar://message?type=';

test('a link that has started the app waits for the terms, and opens once', async () => {
  const app = await startApp({ link: `${message}todo&action=create` });
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const form = page.getByRole('dialog', { name: '新建' });
  await form.getByRole('tab', { name: '待办', selected: true }).waitFor();
  expect(await page.locator('[aria-current=page]').getAttribute('aria-label')).toBe('待办');
  await page.keyboard.press('Escape');
  await form.waitFor({ state: 'hidden' });
  await page.reload();
  await page.getByRole('navigation').waitFor();
  // count() does not wait, so the navigation has to be there first; otherwise a page that is still
  // loading would pass.
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('a link asks before it closes what was typed, and going back leads to where the user was', async () => {
  const app = await startApp();
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签' }).tap();
  await app.openLink(`${message}event&action=create`);
  const form = page.getByRole('dialog', { name: '新建' });
  await form.getByPlaceholder('日程标题').fill('买票');
  // This link is refused, so the form has to keep its text. The next one is let through and
  // replaces the form.
  await app.openLink(`${message}countdown`);
  await page.getByRole('button', { name: '继续编辑' }).tap();
  expect(await form.getByPlaceholder('日程标题').inputValue()).toBe('买票');

  await app.openLink(`${message}upcoming`);
  await page.getByRole('button', { name: '离开' }).tap();
  const upcoming = page.getByRole('dialog', { name: '近期事件' });
  await upcoming.waitFor();
  await page.goBack();
  await upcoming.waitFor({ state: 'hidden' });
  expect(await page.getByRole('dialog').count()).toBe(0);
  // Going back closes the dialog without bringing the abandoned form back, and the notes are still
  // the current page.
  expect(await page.locator('[aria-current=page]').innerText()).toBe('便签');
});
