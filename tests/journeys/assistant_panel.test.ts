/*
 * Tests the assistant's panel itself: the draft it keeps, the picture and speech it sends, and how
 * its answers behave on the page. Prepared answers of a test service echo their input where the
 * request matters, so the text on the screen tells what the app has sent. The last test uses a
 * single screen, with links to open and a growing answer to scroll.
 */
import { expect, test } from 'vitest';
import { samplePicture } from '../../src/ai/input/fixtures/sample_picture.ts';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';
import { catchLinks } from '../harness/opened_links.ts';
import { TestService } from '../servers/test_service.ts';

test('Corvi助手 keeps what is written, answers, and stays below what the answer leads to', async () => {
  const page = await openPage({ app: await startApp() });
  const field = page.getByRole('textbox', { name: '输入任何问题' });
  const open = () => page.getByRole('button', { name: 'Corvi助手' }).click();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await open();
  await field.fill('100天后');
  // In this field Enter begins a new line and sends nothing, so the draft becomes 100天后, a line
  // break and 是几号. It must survive closing the panel as well as the change to a phone's window.
  await field.press('Enter');
  await page.keyboard.type('是几号');
  await field.press('Escape');
  await field.waitFor({ state: 'detached' });
  await open();
  await page.setViewportSize(phone);
  await expect.poll(() => field.inputValue()).toBe('100天后\n是几号');

  await page.getByRole('button', { name: '发送' }).click();
  await page.getByRole('button', { name: '去看看日期计算' }).click();
  await page.getByText('日期推算').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('日期推算').waitFor({ state: 'detached' });
  // This button can be pressed only if the panel is still open once the page above it has been
  // closed.
  await page.getByRole('button', { name: '清空对话' }).click();
  await page.getByText('嗨！我是Corvi').waitFor();
});

test('what is photographed and said is asked together', async () => {
  await using service = await TestService.start();
  const { assistant } = service;
  // In latin1 each byte becomes one character, so a regular expression can look at the raw bytes
  // of a file.
  const bytesOf = (text: unknown) => Buffer.from(String(text), 'base64').toString('latin1');
  assistant.answer('table', []);
  assistant.answer('general', ({ image }) => (/^\xff\xd8/.test(bytesOf(image)) ? '家长会' : '不是照片'));
  assistant.answer('speech', ({ speech }) =>
    /^RIFF.+WAVE/s.test(bytesOf(speech)) ? '加到日历' : '不是录音',
  );
  assistant.answer('intention', ({ currentInput }) => [{ action: 'chat', origin_text: currentInput }]);
  // The reply repeats the question, so the last line of the test sees spoken words and recognised
  // picture text joined in one request.
  assistant.answer('chat', ({ inputText }) => String(inputText));
  const page = await openPage({ app: await startApp({ demo: true, service: service.address }) });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  await press('Corvi助手');
  // Waiting begins before the press, or the event could be over before anyone listens. It is
  // awaited only when the button has been pressed.
  const choosing = page.waitForEvent('filechooser');
  await press('图片');
  const { name, type: mimeType, bytes } = samplePicture(60, 40, 0x7fb069);
  await (await choosing).setFiles({ name, mimeType, buffer: Buffer.from(bytes) });
  await page.getByRole('button', { name: '已选图片' }).waitFor();
  await press('语音输入');
  // Makes sure that about a second has been recorded before Enter ends it.
  await page.getByText('1s', { exact: true }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByText(/加到日历\s*图片识别的文字内容如下：\s*家长会/).waitFor();
});

test('an answer fetches no picture, leads only out of the app, and leaves whoever reads where they are', async () => {
  const openedLink = await catchLinks();
  const page = await openScreen('assistant/链接');
  const list = page.getByRole('log');
  await page.getByText('点我').click();
  await page.getByRole('link', { name: '官网' }).click();
  expect(await openedLink()).toBe('https://example.com/');
  expect(await list.locator('img').count()).toBe(0);

  const place = () => list.evaluate(({ scrollTop, scrollHeight }) => ({ scrollTop, scrollHeight }));
  // Waits until the answer has grown by more than 100 pixels and returns how far the list is
  // scrolled then.
  const whenGrown = async () => {
    const { scrollHeight: before } = await place();
    await expect.poll(async () => (await place()).scrollHeight).toBeGreaterThan(before + 100);
    return (await place()).scrollTop;
  };
  await page.getByRole('textbox').fill('成都');
  await page.keyboard.press('Control+Enter');
  await page.getByText('宽窄巷子').first().waitFor();
  const followed = (await place()).scrollTop;
  expect(await whenGrown()).toBeGreaterThan(followed);
  // At the end of the list the view moves along with the answer. After scrolling up to 40 it must
  // stay at exactly 40 while the text grows on.
  await list.evaluate(element => element.scrollTo(0, 40));
  expect(await whenGrown()).toBe(40);
});
