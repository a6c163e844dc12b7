/*
 * Plays a conversation with the assistant against a test service, prints what the log says after
 * each message and takes pictures of the forms in between. Nothing is compared with an expected
 * value, so a run fails only when a step throws or time runs out. Some intentions are given to the
 * service before the message that they belong to is sent.
 */
import type { Page } from 'playwright-core';
import { test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

async function shot(page: Page, name: string) {
  await page.waitForTimeout(600);
  await page.screenshot({ path: `/tmp/items_shots/${name}.png` });
}

/**
 * Opens the assistant only if its field is not on the page yet. The output starts at the last
 * place where the message stands in the log, so earlier turns are left out.
 */
async function ask(page: Page, text: string) {
  const field = page.getByRole('textbox', { name: '输入任何问题' });
  if ((await field.count()) === 0) await page.getByRole('button', { name: 'Corvi助手' }).click();
  await field.fill(text);
  await page.getByRole('button', { name: '发送' }).click();
  await page.getByRole('button', { name: '停止' }).waitFor({ state: 'detached', timeout: 15000 });
  await page.waitForTimeout(400);
  const all = await page.getByRole('log').innerText();
  console.log(`> ${all.slice(all.lastIndexOf(text)).replaceAll('\n', ' | ')}`);
}

test('scripted', async () => {
  await using service = await TestService.start();
  const app = await startApp({ demo: true, service: service.address });
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-01-06T10:00:00+08:00') });
  await page.goto(app.url);
  // This holds for waits without a limit of their own; the 15 seconds in ask() stay as they are.
  page.setDefaultTimeout(6000);
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(1500);

  await ask(page, '把明天的晨跑改到晚上7点');
  await ask(page, '把它改到后天');
  service.assistant.answer('intention', [{ action: 'update', origin_text: '把待办准备 Q2 预算评审材料的优先级改成高' }] as never);
  await ask(page, '把待办准备 Q2 预算评审材料的优先级改成高');
  service.assistant.answer('intention', [{ action: 'delete', origin_text: '取消所有的晨跑' }] as never);
  await page.getByRole('log').getByRole('button', { name: /准备 Q2/ }).last().click();
  await shot(page, '10a');
  await page.getByRole('button', { name: '编辑' }).last().click();
  await page.waitForTimeout(500);
  // Typed keys go to whatever has the focus. End puts the caret behind the text that is there, so
  // the words are added and do not split it.
  await page.keyboard.press('End');
  await page.keyboard.type('和附件');
  await page.keyboard.press('Control+Enter');
  await shot(page, '10b');
  await page.keyboard.press('Escape');
  await shot(page, '10c');
  await ask(page, '取消所有的晨跑');
  await shot(page, '10d');
  service.assistant.answer('intention', [{ action: 'create', origin_text: '明天下午3点和老王开会，后天交周报' }] as never);
  await ask(page, '明天下午3点和老王开会，后天交周报');
  await page.getByRole('log').getByRole('button', { name: /开会/ }).last().click();
  await shot(page, '11a');
  await page.keyboard.press('End');
  await page.keyboard.type('讨论合同');
  await page.keyboard.press('Control+Enter');
  await shot(page, '11b');
}, 120_000);
