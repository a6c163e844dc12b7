import { expect, onTestFinished, test } from 'vitest';
import { launchBrowser } from '../harness/browser.ts';
import { sharedItem, shareRequest } from '../servers/share_request.ts';
import { TestService } from '../servers/test_service.ts';

const hostile = `"'><img src=x onerror="document.title='run'"><script>document.title='run'</script></style><b>粗</b>`;

test('friends read what was written as text, and the user ends a share', async () => {
  await using service = await TestService.start();
  const token = await service.signUp('anna@example.com', 'secret');
  await service.ask('POST /user/update/nickname', { nick_name: '<b onclick=a()>小满</b>' }, token);
  const texts = { title: hostile, location: hostile, description: hostile, color: `#fff}*{display:none}` };
  const answer = await service.ask(
    'POST /share',
    shareRequest({ title: hostile }, {}, [sharedItem(texts)]),
    token,
  );
  const { share_token } = answer.share as { share_token: string };

  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  const complaints: string[] = [];
  page.on('console', message => complaints.push(message.text()));
  await page.goto(`${service.address}/share?token=${share_token}`);
  expect(await page.title()).toBe(hostile);
  expect(await page.getByText(hostile).count()).toBe(4);
  expect(await page.getByText('<b onclick=a()>小满</b>').isVisible()).toBe(true);
  expect(await page.locator('script, b:not(.leaf b), img:not(.brand img), [onclick]').count()).toBe(0);
  // Even a script or style that had found a way into the page would not run or be painted.
  expect(complaints).toEqual([]);
  await page.evaluate(() => {
    document.body.insertAdjacentHTML(
      'beforeend',
      `<img src="data:," onerror="document.title='run'"><i style="color:red">`,
    );
  });
  await expect.poll(() => complaints.filter(text => text.includes('Content Security Policy')).length).toBe(2);
  expect(await page.title()).toBe(hostile);

  await page.goto(String((await service.ask('POST /share/center', {}, token)).url_link));
  await page.getByText('停止分享', { exact: true }).click();
  await page.getByRole('button', { name: '确定停止' }).click();
  await page.getByText('现在没有正在分享的日程。').waitFor();
  await page.goto(`${service.address}/share?token=${share_token}`);
  await page.getByText('找不到这个分享').first().waitFor();
});
