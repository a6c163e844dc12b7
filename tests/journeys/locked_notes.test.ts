import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('the device opens what it has locked, which closes when its tab is left, also under the address of the next start', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('WebAuthn.enable');
  const { authenticatorId } = await devTools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  const text = page.getByRole('textbox', { name: '便签内容' });
  const openNotes = () => page.getByRole('button', { name: '便签', exact: true }).click();
  const noteClosed = () => page.getByRole('heading', { name: '数据概览' }).waitFor();
  const readNote = async () => {
    await page.getByRole('button', { name: /银行/ }).click();
    await text.getByText('保险箱密码').waitFor();
  };

  await page.getByRole('button', { name: '同意并继续' }).click();
  await openNotes();
  await page.getByRole('button', { name: '新建便签' }).first().click();
  await text.click();
  await page.keyboard.type('银行\n保险箱密码');
  await page.getByRole('button', { name: '加锁', exact: true }).last().click();
  await page.getByText('便签已加锁').waitFor();
  await page.getByRole('button', { name: '返回' }).click();
  await noteClosed();
  await readNote();
  await text.press('Control+End');
  await page.keyboard.type('，新的');
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await openNotes();
  await noteClosed();
  expect(await text.count()).toBe(0);

  await app.restart();
  await page.goto(app.url);
  await openNotes();
  await readNote();
  await text.getByText('，新的').waitFor();
  const { credentials } = await devTools.send('WebAuthn.getCredentials', { authenticatorId });
  // One credential was made for the first proof, and used for the second.
  expect(credentials.map(({ signCount }) => signCount)).toEqual([2]);
});
