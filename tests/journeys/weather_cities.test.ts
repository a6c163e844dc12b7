import { expect, test, vi } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { ForecastServer } from '../servers/forecast_server.ts';

test('without a position, cities are found by name, and the next one takes the place of a removed one', async () => {
  await using server = await ForecastServer.start();
  vi.stubEnv('FORECAST_URL', server.addresses.forecast);
  vi.stubEnv('AIR_QUALITY_URL', server.addresses.airQuality);
  const app = await startApp({ link: 'cvcal://show/weather' });
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '切换城市' }).click();

  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const places = page.getByRole('list', { name: '天气城市' }).getByRole('listitem');
  let isCut = true;
  await page.route(/\/cities-[^/]*\.js$/, route => (isCut ? route.abort() : route.continue()));
  await button('添加城市').click();
  await page.getByText('城市列表加载失败').waitFor();
  isCut = false;
  // What has just come under the finger takes no press.
  await page.waitForTimeout(600);
  await button('重试').click();
  await page.getByRole('textbox').fill('西安市');
  await page.getByRole('button', { name: '西安 陕西' }).click();
  await button('添加城市').click();
  await button('北京').click();
  await expect
    .poll(() => places.allInnerTexts())
    .toEqual(['当前位置', expect.stringMatching(/^西安, 陕西\s.*°/s), expect.stringMatching(/^北京\s.*°/s)]);

  await places.first().click();
  await page.getByText('未授予定位权限').waitFor();
  await button('编辑').click();
  await button('拖动排序北京').press('ArrowUp');
  await expect
    .poll(() => places.allInnerTexts())
    .toEqual(['当前位置', expect.stringMatching(/^北京/), expect.stringMatching(/^西安/)]);
  await button('删除北京').click();
  await button('完成').click();
  await button('返回').last().click();
  await page.getByRole('heading', { name: '西安' }).waitFor();
});
