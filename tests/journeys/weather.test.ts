import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { colorOf, contrastRatio, layOver } from '../../src/ui_common/look/color.ts';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';
import { swipe } from '../harness/swipe.ts';
import { ForecastServer } from '../servers/forecast_server.ts';
import { temperatureAt } from '../servers/made_up_weather.ts';

const shanghai = { latitude: 31.23, longitude: 121.47 };
const guangzhou = { latitude: 23.13, longitude: 113.26 };
const hourMs = 3_600_000;
/** An afternoon by the clocks of the cities, wherever the browser is. */
const afternoon = Date.parse('2026-10-14T15:40:00+08:00');

test('a city without an account: its hours go on past midnight, and its weather stays without a network', async () => {
  await using server = await ForecastServer.start({ now: () => afternoon });
  vi.stubEnv('FORECAST_URL', server.addresses.forecast);
  vi.stubEnv('AIR_QUALITY_URL', server.addresses.airQuality);
  const app = await startApp();
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    mobileNavTabs: ['almanac', 'weather'],
  };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const page = await openPage({ app, ...phone, hasOwnClock: true });
  await page.clock.install({ time: afternoon });
  await page.reload();
  const tabs = page.getByRole('navigation', { name: '主导航' });
  await tabs.getByText('天气').click();

  await page.getByText('需要位置权限以显示当前城市天气').waitFor();
  await page.getByRole('button', { name: '切换城市' }).click();
  await addCity(page, '上海');
  await page.getByRole('button', { name: '返回' }).click();
  const hours = page.locator('ol:not([inert] ol)').filter({ hasText: '现在' });
  const hoursOf = (place: typeof shanghai) =>
    Array.from({ length: 24 }, (_, hour) => `${temperatureAt(place, afternoon + hour * hourMs)}°`);
  await expect.poll(() => hours.locator('li > :last-child').allInnerTexts()).toEqual(hoursOf(shanghai));
  const labels = await hours.locator('li > :first-child').allInnerTexts();
  expect([labels[0], labels[1], labels[8], labels[9]]).toEqual(['现在', '16:00', '23:00', '00:00']);
  expect(await page.getByText('登录').count()).toBe(0);

  server.mannerOf = () => 'silent';
  await page.getByRole('button', { name: '管理城市' }).click();
  await addCity(page, '广州');
  await page.getByRole('button', { name: '返回' }).click();
  await page.getByText('正在刷新天气').waitFor();
  await page.clock.runFor(15_000);
  await page.getByText('暂无天气数据').waitFor();
  server.mannerOf = () => 'whole';
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect.poll(() => hours.locator('li > :last-child').allInnerTexts()).toEqual(hoursOf(guangzhou));

  await swipe(page, [80, 700], [340, 700]);
  await page.getByRole('heading', { name: '上海' }).waitFor();
  server.mannerOf = () => 503;
  await app.restart();
  await page.goto(app.url);
  await tabs.getByText('天气').click();
  await expect.poll(() => hours.locator('li > :last-child').allInnerTexts()).toEqual(hoursOf(shanghai));
});

test('texts can be read on every sky', async () => {
  const page = await openScreen('weather/天空', { ...phone, width: 11 * phone.width });
  await expect.poll(() => page.getByText('24小时天气预报').count()).toBe(11);
  const faint = (await textsOver(page)).flatMap(({ text, color, isLarge, ground }) => {
    const contrast = contrastRatio(layOver(colorOf(color), colorOf(ground)), colorOf(ground));
    return contrast < (isLarge ? 3 : 4.45) ? `${text}: ${contrast}` : [];
  });
  expect(faint).toEqual([]);
});

type Channels = readonly [alpha: number, red: number, green: number, blue: number];

/** All texts in sight, each with the lightest ground behind it that is more than a snowflake. */
async function textsOver(page: Page) {
  const texts = await page.evaluate(() =>
    [...document.querySelectorAll('main *:not([inert] *, [aria-hidden] *)')].flatMap(element => {
      const text = [...element.childNodes].find(
        node => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim(),
      );
      if (!text || !element.checkVisibility()) return [];
      const range = document.createRange();
      range.selectNode(text);
      const { x, y, width, height, bottom, right } = range.getBoundingClientRect();
      // The hours go on beyond their card.
      const card = (element.closest('section') ?? document.body).getBoundingClientRect();
      if (bottom > innerHeight || right > card.right) return [];
      const { color, fontSize, fontWeight } = getComputedStyle(element);
      const [red = 0, green = 0, blue = 0, opacity = 1] = color.match(/[\d.]+/g)?.map(Number) ?? [];
      const size = Number.parseFloat(fontSize);
      return {
        ...{ text: text.nodeValue, box: [x, y, width, height] as const },
        color: [255 * opacity, red, green, blue] as const,
        isLarge: size >= 24 || (size > 18.6 && Number(fontWeight) >= 700),
      };
    }),
  );
  await page.addStyleTag({
    content: 'main * { color: transparent !important; text-shadow: none !important }',
  });
  const picture = (await page.screenshot({ animations: 'disabled' })).toString('base64');
  const boxes = texts.map(({ box }) => box);
  const grounds = await page.evaluate(
    async ({ picture, boxes }) => {
      const image = new Image();
      image.src = `data:image/png;base64,${picture}`;
      await image.decode();
      const canvas = new OffscreenCanvas(image.width, image.height).getContext('2d');
      if (!canvas) throw new Error('no canvas');
      canvas.drawImage(image, 0, 0);
      return boxes.map(([x, y, width, height]) => {
        const { data } = canvas.getImageData(x, y, Math.ceil(width), Math.ceil(height));
        const spots = Array.from({ length: data.length / 4 }, (_, at) => [
          ...data.subarray(4 * at, 4 * at + 3),
        ]);
        const lightness = ([red = 0, green = 0, blue = 0]: number[]) =>
          0.21 * red + 0.72 * green + 0.07 * blue;
        spots.sort((a, b) => lightness(a) - lightness(b));
        const [red = 0, green = 0, blue = 0] = spots[Math.floor(0.9 * spots.length)] ?? [];
        return [255, red, green, blue] as const;
      });
    },
    { picture, boxes },
  );
  return texts.map((text, place) => ({
    ...text,
    ground: grounds[place] ?? ([255, 255, 255, 255] as Channels),
  }));
}

async function addCity(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: '添加城市' }).click();
  await page.getByRole('list', { name: '国内热门城市' }).getByText(name, { exact: true }).click();
  await page.getByRole('dialog', { name: '选择城市' }).waitFor({ state: 'hidden' });
}
