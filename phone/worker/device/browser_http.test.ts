/*
 * Checks that `BrowserHttp` sends requests and refuses bad addresses where the browser lacks
 * `URL.canParse`.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { TestService } from '../../../tests/servers/test_service.ts';

test('an iPhone that does not know `URL.canParse` yet reaches the service', async () => {
  await using service = await TestService.start();
  const { canParse } = URL;
  onTestFinished(() => void Object.assign(URL, { canParse }));
  Object.assign(URL, { canParse: undefined });
  // A module that was loaded before would not run again, so the import below has to start afresh
  // without the function.
  vi.resetModules();
  const { BrowserHttp } = await import('./browser_http.ts');
  const send = (url: string) => new BrowserHttp().send({ url });
  expect(await send(`${service.address}/1.0/app/config`)).toMatchObject({ status: 200 });
  await expect(send('service')).rejects.toMatchObject({ kind: 'address' });
});
