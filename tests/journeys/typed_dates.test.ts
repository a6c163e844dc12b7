import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

test('words light up as they are typed, but not while an input method is composing', async () => {
  const page = await openScreen('typed_dates/试一试', { ...phone });
  const field = page.getByRole('textbox');
  const litWord = page.locator('[aria-hidden] > span').getByText('明天', { exact: true });
  const time = page.getByText('20:00 – 21:00');
  await field.focus();
  const inputMethod = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    inputMethod.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });

  await compose('明天晚上8点');
  await page.getByText('明天晚上8点', { exact: true }).first().waitFor();
  expect([await litWord.count(), await time.count()]).toEqual([0, 0]);
  await inputMethod.send('Input.insertText', { text: '明天晚上8点' });
  await litWord.waitFor();
  await time.waitFor();

  // The line break becomes a space, and the cursor stays where it was.
  await field.press('Home');
  await page.keyboard.insertText('别忘了\n');
  await page.keyboard.insertText('：');
  expect(await field.inputValue()).toBe('别忘了 ：明天晚上8点');
});
