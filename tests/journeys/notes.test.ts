import { once } from 'node:events';
import { createServer } from 'node:http';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

const textOf = (page: Page) => page.getByRole('textbox', { name: '便签内容' });

async function openNotes(app: Awaited<ReturnType<typeof startApp>>, size = {}): Promise<Page> {
  const page = await openPage({ app, ...size });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();
  await page.getByRole('button', { name: '新建便签' }).first().click();
  await expect.poll(() => textOf(page).getAttribute('contenteditable')).toBe('true');
  return page;
}

function paste(page: Page, { html = '', text = '' }): Promise<void> {
  return textOf(page).evaluate(
    (node, [html, text]) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      clipboardData.setData('text/plain', text);
      node.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    },
    [html, text] as const,
  );
}

/** Writes a word as an input method does: letters first, then the word in their place. */
async function compose(page: Page, letters: string, word: string): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  for (let end = 1; end <= letters.length; end++) {
    const text = letters.slice(0, end);
    await devTools.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
  }
  await devTools.send('Input.insertText', { text: word });
}

test('Chinese is written around links and in bold, and found words are replaced', async () => {
  const page = await openNotes(await startApp());
  await page.keyboard.type('会议 https://m.example.com/j/1');
  await page.getByRole('link').waitFor();
  await page.keyboard.type('，密码123');
  await compose(page, 'xiawu', '下午');
  await page.getByRole('button', { name: '粗体' }).click();
  await page.getByRole('button', { name: '粗体', pressed: true }).waitFor();
  await compose(page, 'kai', '开');
  await page.getByRole('button', { name: '粗体' }).click();
  await compose(page, 'hui', '会');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('会');
  await page.getByText('1 / 2').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('商');
  expect(await textOf(page).innerText()).toBe('商议 https://m.example.com/j/1，密码123下午开会');
  expect(await page.getByRole('link').innerText()).toBe('https://m.example.com/j/1');
  expect(await textOf(page).locator('strong').innerText()).toBe('开');
});

test('who types on at once behind a composed word in bold stays there, however busy the machine is', async () => {
  const page = await openNotes(await startApp(), { hasOwnClock: true });
  await page.getByRole('button', { name: '粗体' }).click();
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  await compose(page, 'xiawu', '下午');
  await page.keyboard.press('Enter');
  await page.clock.runFor(100);
  await page.keyboard.type('3');
  expect(await textOf(page).getByRole('paragraph').allInnerTexts()).toEqual(['下午', '3']);
});

test('by keyboard one gets out of a note, also out of a list in it, where Tab changes the level', async () => {
  const page = await openNotes(await startApp());
  const isWriting = () => textOf(page).evaluate(text => text === document.activeElement);
  await page.keyboard.type('买菜');
  await page.keyboard.press('Tab');
  expect(await isWriting()).toBe(false);
  await page.keyboard.press('Shift+Tab');
  expect(await isWriting()).toBe(true);
  await page.getByRole('button', { name: '有序列表' }).click();
  await page.keyboard.press('Tab');
  await textOf(page).locator('.ql-indent-1', { hasText: '买菜' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Tab');
  expect(await isWriting()).toBe(false);
  expect(await textOf(page).innerText()).toBe('买菜');
});

test('text that is pasted behind a link is none, and Ctrl+F begins another search', async () => {
  const page = await openNotes(await startApp());
  await paste(page, { html: '<a href="https://a.com">链接</a>' });
  await paste(page, { text: ' 后面' });
  expect(await page.getByRole('link').innerText()).toBe('链接');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('后');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('链');
  await page.getByText('1 / 1').waitFor();
  expect(await page.getByRole('textbox', { name: '查找当前便签内容' }).inputValue()).toBe('链');
});

test('undoing what was typed behind a corrected slip takes back nothing else', async () => {
  const page = await openNotes(await startApp());
  await page.getByRole('button', { name: '插入当前时间' }).click();
  const time = await textOf(page).innerText();
  await page.keyboard.type('x');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('开会');
  await page.keyboard.press('Control+z');
  expect(await textOf(page).innerText()).toBe(time);
});

test('a colour is for the selected word, although its dialog takes the focus', async () => {
  const page = await openNotes(await startApp());
  await page.keyboard.type('会议重点');
  await page.keyboard.press('Shift+ArrowLeft');
  await page.keyboard.press('Shift+ArrowLeft');
  await page.getByRole('button', { name: '文字颜色' }).click();
  await page.getByRole('radio', { name: '颜色 #F44336' }).click({ force: true });
  await page.getByRole('button', { name: '保存' }).click();
  await expect.poll(() => textOf(page).locator('[style*=color]').allInnerTexts()).toEqual(['重点']);
});

test('a note that was searched for opens at its top, wherever the caret was in the last one', async () => {
  const page = await openNotes(await startApp());
  await paste(page, { text: `菜谱${'\n一道菜'.repeat(60)}` });
  await page.getByRole('button', { name: '新建便签' }).first().click();
  await expect.poll(() => textOf(page).innerText()).toBe('\n');
  await page.keyboard.type('日记'.repeat(90));
  await page.getByRole('main').getByRole('button', { name: '搜索' }).click();
  await page.keyboard.type('菜谱');
  await page.getByRole('button', { name: /日记/ }).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: /菜谱/ }).click();
  await textOf(page).getByText('菜谱', { exact: true }).waitFor();
  await expect.poll(() => textOf(page).evaluate(node => node === document.activeElement)).toBe(true);
  expect(await textOf(page).evaluate(node => node.scrollTop)).toBeLessThan(20);
  await page.keyboard.type('红烧');
  expect(await textOf(page).innerText()).toMatch(/^红烧菜谱/);
});

test('an address that becomes a link behind a dialog leaves the caret in its place', async () => {
  const page = await openNotes(await startApp());
  await page.keyboard.type('https://example.com/a ');
  await page.getByRole('button', { name: '添加标签' }).click();
  await page.locator('a', { hasText: 'example.com' }).waitFor();
  await page.keyboard.press('Escape');
  await textOf(page).waitFor();
  await page.keyboard.type('b');
  expect(await textOf(page).innerText()).toBe('https://example.com/a b');
});

test('a window that is closed right after the last key loses nothing', async () => {
  const app = await startApp();
  const page = await openNotes(app);
  await page.keyboard.type('第一句');
  await page.keyboard.press('Control+s');
  await page.getByText('保存成功').waitFor();
  await page.keyboard.type('，最后一句');
  const closed = page.waitForEvent('close');
  page.on('dialog', dialog => void dialog.accept());
  await page.close({ runBeforeUnload: true });
  await closed;

  const again = await openPage({ app, ...phone });
  await again.getByRole('button', { name: '便签', exact: true }).click();
  await again.getByRole('button', { name: /第一句/ }).click();
  await expect.poll(() => textOf(again).innerText()).toBe('第一句，最后一句');
  await again.getByRole('button', { name: '返回' }).click();
  await again.getByRole('button', { name: '第一句，最后一句' }).waitFor();
});

test('what is pasted from a page keeps its form, and its pictures come without any trace of the user', async () => {
  const png = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAYAAACNMs+9AAAAFUlEQVR42mNk+M9Qz0AEYBxVSF+FABJADveWkH6oAAAAAElFTkSuQmCC',
    'base64',
  );
  const asked: unknown[] = [];
  const server = createServer(({ url, headers }, response) => {
    asked.push([url, headers.cookie, headers.referer]);
    response.writeHead(200, { 'content-type': 'image/png' }).end(png);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const address = server.address();
  const origin = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;

  const page = await openNotes(await startApp({ isLoopbackOutside: true }));
  const html = `<ol><li>准备<ol><li>签证</ol><li>出发</ol><p style="color:red">图<img src="${origin}/a.png" alt="海"></p>
    <iframe src="${origin}/frame"></iframe><img src="${origin}/dot.png" width="1" height="1" onerror="alert(1)">`;
  await paste(page, { html });
  await page.getByRole('img', { name: '海' }).waitFor();
  expect(asked).toEqual([['/a.png', undefined, undefined]]);
  expect(await textOf(page).getByRole('listitem').filter({ hasText: '签证' }).getAttribute('class')).toBe(
    'ql-indent-1',
  );
  expect(await textOf(page).locator('[style*=color]').count()).toBe(0);
});

test('a text that was wiped out by mistake is back with one step, also after the note was left', async () => {
  const page = await openNotes(await startApp());
  await page.keyboard.type('写了一个月的日记');
  await paste(page, { text: '字'.repeat(3_500) });
  await page.getByText('部分内容未能导入').waitFor();
  await expect.poll(async () => (await textOf(page).innerText()).length).toBe(3_000);
  await page.keyboard.press('Control+a');
  await page.keyboard.type('1');
  await page.getByRole('button', { name: '新建便签' }).first().click();
  await expect.poll(() => textOf(page).innerText()).toBe('\n');
  await page.getByRole('listitem').filter({ hasText: '1' }).getByRole('button').first().click();
  await expect.poll(() => textOf(page).innerText()).toBe('1');
  await page.getByRole('button', { name: '撤销' }).click();
  expect(await textOf(page).innerText()).toMatch(/^写了一个月的日记字{2992}$/);
});
