import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

const blueSquare =
  '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect width="40" height="40" fill="#00f"/></svg>';

/** Serves a picture. The first request fails. */
async function servePicture(): Promise<string> {
  let requests = 0;
  const server = createServer((_, response) => {
    requests += 1;
    response.writeHead(requests > 1 ? 200 : 503, { 'content-type': 'image/svg+xml' }).end(blueSquare);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const address = server.address();
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/blue.svg`;
}

/** The size of a picture, and whether it is blue somewhere and has words where its last line stands. */
function examine(page: Page, png: Buffer) {
  return page.evaluate(async data => {
    const picture = new Image();
    picture.src = `data:image/png;base64,${data}`;
    await picture.decode();
    const { width, height } = picture;
    const pixelsOf = (top: number, rows: number) => {
      const context = new OffscreenCanvas(width, rows).getContext('2d');
      context?.drawImage(picture, 0, -top);
      return context?.getImageData(0, 0, width, rows).data ?? [];
    };
    const has = (pixels: ArrayLike<number>, isWanted: (red: number, blue: number) => boolean) =>
      Array.from({ length: pixels.length / 4 }, (_, index) => index * 4).some(
        index => pixels[index + 3] === 255 && isWanted(pixels[index] ?? 0, pixels[index + 2] ?? 0),
      );
    return {
      width,
      height,
      isBlue: has(pixelsOf(0, 1_000), (red, blue) => red === 0 && blue === 255),
      hasLastLine: has(pixelsOf(height - 250, 60), red => red < 130),
    };
  }, png.toString('base64'));
}

test('the picture of a long note holds its pictures and each line, also the one that was just typed', async () => {
  const page = await openPage({ app: await startApp({ isLoopbackOutside: true }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();
  await page.getByRole('button', { name: '新建便签' }).first().click();
  const text = page.getByRole('textbox', { name: '便签内容' });
  await expect.poll(() => text.getAttribute('contenteditable')).toBe('true');
  const lines = Array.from({ length: 200 }, (_, index) => `<p>${index + 1}</p>`).join('');
  await text.evaluate(
    (node, html) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      node.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    },
    `<p>长便签</p><p><img src="${await servePicture()}"></p>${lines}`,
  );
  await text.getByText('图片暂时无法加载').click();
  await text.getByRole('img', { name: '网络图片' }).waitFor();
  await text.getByText('200', { exact: true }).click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type('最后一行');
  await page.getByRole('button', { name: '更多', exact: true }).last().click();
  await page.getByRole('menuitem', { name: '导出图片' }).click();
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: '保存图片' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe('长便签.png');
  await page.getByText('已保存', { exact: true }).waitFor();
  const picture = await examine(page, await readFile(await file.path()));
  expect(picture).toMatchObject({ width: 1020, isBlue: true, hasLastLine: true });
  // The picture is higher than a canvas can be.
  expect(picture.height).toBeGreaterThan(201 * 3 * 29);
});
