import { onTestFinished, test, vi } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { catchLinks } from '../harness/opened_links.ts';
import { GoogleServer } from '../servers/google_server.ts';

test('an account is linked in the browser of the user, who may also think better of it', async () => {
  const google = await GoogleServer.start();
  onTestFinished(() => google[Symbol.asyncDispose]());
  const { googleClientId, googleSignIn, googleToken, googleApi } = google.addresses;
  vi.stubEnv('GOOGLE_CLIENT_ID', googleClientId);
  vi.stubEnv('GOOGLE_SIGN_IN_URL', googleSignIn);
  vi.stubEnv('GOOGLE_TOKEN_URL', googleToken);
  vi.stubEnv('GOOGLE_API_URL', googleApi);
  const openedLink = await catchLinks();

  const app = await startApp();
  const page = await openPage({ app, path: '/gallery/settings/关联与导入' });
  const tile = page.getByRole('button', { name: 'Google 日历' });
  await tile.click();
  await openedLink();
  await page.getByRole('button', { name: '取消' }).click();
  await page.getByText('Google 登录已取消').waitFor();

  await tile.click();
  const browser = await page.context().newPage();
  await browser.goto(await openedLink());
  await browser.getByRole('link', { name: 'allow' }).click();
  await browser.getByText('可以回到Corvel日历了').waitFor();
  await browser.close();
  await page.getByText('Google 日历授权成功').waitFor();
  await page.getByText(`Google 日历 (${google.user})`).waitFor();
});
