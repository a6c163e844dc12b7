/*
 * Lets a browser page and a CloudDevice, signed in to one account at one TestService, change the
 * same note by turns. The page types first; the device waits until that text has reached it, then
 * edits the stored HTML. The page must show the new paragraph, keep its caret, and undo its own
 * typing without taking back what the device wrote.
 */
import { expect, test, vi } from 'vitest';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import { CloudDevice } from '../harness/cloud_device.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

test('an open note takes what is written on another device, under the hands of who writes in it', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const page = await openPage({ app: await startApp({ service: service.address }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '登录/注册' }).click();
  await signIn(page);
  await page.getByRole('button', { name: '便签', exact: true }).click();
  await page.getByRole('button', { name: '新建便签' }).first().click();
  const text = page.getByRole('textbox', { name: '便签内容' });
  await expect.poll(() => text.getAttribute('contenteditable')).toBe('true');
  await page.keyboard.type('日记\n早上散步');

  await using phone = await CloudDevice.start(service);
  await phone.signIn('anna@example.com', 'secret1');
  const notes = phone.services.get(noteManagerKey);
  const synced = async () => {
    await phone.catchUp();
    return notes.notes.map(({ plainText }) => plainText);
  };
  await expect.poll(synced).toEqual(['日记\n早上散步']);
  // Puts a paragraph between the two typed ones, above the caret of the page, so the caret's line
  // moves down by one.
  await notes.saveNote(notes.notes[0]?.id ?? '', note =>
    note.copyWith({ content: note.content.replace('日记</p>', '日记</p><p>天气很好</p>') }),
  );
  await phone.settle();
  const lines = () => text.getByRole('paragraph').allInnerTexts();
  await expect.poll(lines).toEqual(['日记', '天气很好', '早上散步']);
  // No click comes before this: the words join 早上散步 only if the caret stayed at its end.
  await page.keyboard.type('，晚上读书');
  expect(await lines()).toEqual(['日记', '天气很好', '早上散步，晚上读书']);
  const undo = page.getByRole('button', { name: '撤销' });
  while (await undo.isEnabled()) await undo.click();
  expect((await text.innerText()).trim()).toBe('天气很好');
});
