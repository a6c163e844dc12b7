/*
 * Asks the assistant every question that it suggests itself and collects the replies that admit to
 * not understanding. A first round presses each suggestion in the panel and gathers the further
 * hints found in the replies. A second round types those hints.
 */
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

/** What the assistant says where it has understood nothing. */
const notUnderstood = /陪你自由聊天|答不上来|我目前只支持|出错了/;

// More than forty questions.
test('Corvi助手 answers whatever it suggests itself', { timeout: 120_000 }, async () => {
  const page = await openPage({ app: await startApp({ demo: true }) });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  await press('Corvi助手');
  const panel = page.getByRole('dialog', { name: 'Corvi助手' });
  const field = panel.getByRole('textbox', { name: '输入任何问题' });
  const suggestions = panel.getByRole('button').filter({ hasText: /.{5}/ });
  await suggestions.first().waitFor();
  // Collected instead of failing at once, so one run names each question that went wrong together
  // with its reply.
  const faults: string[] = [];
  const answer = async () => {
    const asked = await field.inputValue();
    await press('发送');
    await panel.getByRole('button', { name: '停止' }).waitFor({ state: 'detached' });
    const said = await panel.getByRole('log').innerText();
    if (notUnderstood.test(said)) faults.push(`${asked}: ${said}`);
    return said;
  };
  // A set, because several replies may give the same hint, which then needs asking only once.
  const further = new Set<string>();
  let questions = 0;
  const { length } = await suggestions.all();
  // Clearing the conversation brings the suggestions back, so each round looks up its button anew
  // by position.
  for (let place = 0; place < length; place++) {
    await suggestions.nth(place).click();
    // After 下一步你可以继续说, more suggestions stand in quotation marks.
    const [, hints = ''] = (await answer()).split('下一步你可以继续说');
    for (const [, hint = ''] of hints.matchAll(/“(.+?)”/g)) further.add(hint);
    await press('清空对话');
    // What waits for a press is not thrown away unasked.
    const isAsked = page.getByRole('button', { name: '清空', exact: true });
    await isAsked.or(suggestions.first()).first().waitFor();
    if (await isAsked.isVisible()) {
      questions++;
      await isAsked.click();
    }
    await suggestions.first().waitFor();
  }
  // Without these lower bounds the test would also pass if suggestions, hints or questions before
  // clearing were no longer found.
  expect(length).toBeGreaterThan(20);
  expect(further.size).toBeGreaterThan(5);
  expect(questions).toBeGreaterThan(3);
  for (const hint of further) {
    await field.fill(hint);
    await answer();
  }
  expect(faults).toEqual([]);
});
