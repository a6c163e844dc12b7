import { expect, test } from 'vitest';
import { openWindow } from '../../host/testing/open_window.ts';
import { startApp } from '../harness/journey.ts';

test('the app starts a service for its assistant, which lets in nobody else and ends with it', async () => {
  const app = await startApp();
  const { address, token } = await (await openWindow(app.url)).assistant.start();
  const ask = async (sent: string) => {
    const headers = { authorization: `Bearer ${sent}`, connection: 'close' };
    const body = JSON.stringify({ localTime: '2027-01-06 10:00:00', inputText: '讲个笑话' });
    return (await fetch(`${address}/1.0/cvcal/ai/chat`, { method: 'POST', headers, body })).status;
  };
  expect([await ask(token), await ask('')]).toEqual([200, 401]);
  await app.kill();
  await expect.poll(() => ask(token).catch(() => 'gone')).toBe('gone');
});
