/*
 * Checks the local service that the app starts for its assistant: who may ask it, that it ends
 * with the app, and that it reads tables from pictures. openWindow gives the tests the assistant
 * as a window of the app has it, and its start returns the address and the token for plain
 * requests. The picture test runs only where its packages are installed, and builds a huge PNG by
 * hand.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { crc32, deflateSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { PicturePackages } from '../../host/assistant/picture_packages.ts';
import { openWindow } from '../../host/testing/open_window.ts';
import { root } from '../../scripts/steps/run_tool.ts';
import { startApp } from '../harness/journey.ts';

test('the app starts a service for its assistant, which lets in nobody else and ends with it', async () => {
  const app = await startApp();
  const { address, token } = await (await openWindow(app.url)).assistant.start();
  // Each request closes its connection, so the one after the kill has to connect anew and cannot
  // use an old connection.
  const ask = async (sent: string) => {
    const headers = { authorization: `Bearer ${sent}`, connection: 'close' };
    const body = JSON.stringify({ localTime: '2027-01-06 10:00:00', inputText: '讲个笑话' });
    return (await fetch(`${address}/1.0/cvcal/ai/chat`, { method: 'POST', headers, body })).status;
  };
  expect([await ask(token), await ask('')]).toEqual([200, 401]);
  await app.kill();
  // With nobody listening, fetch rejects, which counts as 'gone'. The service may outlive the app
  // for a moment, hence the poll.
  await expect.poll(() => ask(token).catch(() => 'gone')).toBe('gone');
});

/**
 * What reads pictures. The first service that is started here installs it, or `node scripts/run.mjs install_pictures`.
 */
const packages = new PicturePackages(root, {});

// The condition is read while the tests are gathered, before the first one runs. Packages
// installed during this run therefore count only from the next one.
test.skipIf(!packages.areInstalled)(
  'its service reads pictures, where what it needs is installed',
  async () => {
    vi.stubEnv('PICTURES', '');
    const { assistant } = await openWindow((await startApp()).url);
    expect(await assistant.findAbilities()).toMatchObject({ pictures: true });
    const { address, token } = await assistant.start();
    const headers = { authorization: `Bearer ${token}`, connection: 'close' };
    // Reading takes two steps: the token of the service is exchanged for an access token, which
    // then goes into the address of the table request.
    const { access_token } = await (await fetch(`${address}/1.0/baidu/token?type=ocr`, { headers })).json();
    const readTable = async (picture: Buffer) => {
      const body = new URLSearchParams({ image: picture.toString('base64') });
      const url = `${address}/rest/2.0/ocr/v1/table?access_token=${access_token}`;
      return (await fetch(url, { method: 'POST', headers: { connection: 'close' }, body })).json();
    };
    const photo = await readTable(await readFile(join(root, 'tests/pictures/photographed_timetable.jpg')));
    const lesson = { row_start: 4, row_end: 5, col_start: 2, col_end: 3 };
    const words = '形势与政策\n5,7,9周\n何静\n教一报告厅';
    expect(photo.tables_result[0].body).toContainEqual({ ...lesson, words });
    expect(photo.tables_result[0].body).toHaveLength(5 + 4 + 13);
    // A few bytes that would unpack to gigabytes.
    expect(await readTable(emptyPicture(40_000))).toMatchObject({ error_msg: '图片无法读取，请重新选择。' });
  },
);

/** A white PNG. */
function emptyPicture(side: number): Buffer {
  // A chunk of a PNG is the length, the name, the data and a checksum. The length counts the data
  // alone, while the checksum covers the name too.
  const chunk = (name: string, data: Buffer) => {
    const content = Buffer.concat([Buffer.from(name), data]);
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    length.writeUInt32BE(data.length);
    sum.writeUInt32BE(crc32(content));
    return Buffer.concat([length, content, sum]);
  };
  // The picture has one bit for each pixel, in shades of grey.
  const head = Buffer.alloc(13);
  head.writeUInt32BE(side, 0);
  head.writeUInt32BE(side, 4);
  // Byte 8 is the depth in bits. The bytes after it stay 0, which stands for greyscale, the
  // standard compression and filter, and no interlacing.
  head[8] = 1;
  // Each row has one filter byte before its pixels, and side has to be a multiple of 8. For 40,000
  // that makes 40,000 × 5,001 = 200,040,000 zero bytes, which deflate shrinks to about a
  // thousandth.
  const rows = deflateSync(Buffer.alloc(side * (1 + side / 8)));
  const signature = Buffer.from('89504e470d0a1a0a', 'hex');
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', rows), chunk('IEND', Buffer.alloc(0))]);
}
