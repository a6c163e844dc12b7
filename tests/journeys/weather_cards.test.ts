import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { ForecastServer } from '../servers/forecast_server.ts';
import { temperatureAt } from '../servers/made_up_weather.ts';

const shanghai = { latitude: 31.23, longitude: 121.47 };
/** Shortly before midnight by the clock of the city, wherever the browser is. */
const evening = Date.parse('2027-01-06T23:58:00+08:00');
const minute = 60_000;

test('one press on a card leads to a city, whose weather then follows the clock on cards and days', async () => {
  let now = evening;
  await using server = await ForecastServer.start({ now: () => now });
  vi.stubEnv('FORECAST_URL', server.addresses.forecast);
  vi.stubEnv('AIR_QUALITY_URL', server.addresses.airQuality);
  const app = await startApp();
  const known = { policiesAccepted: true, homeTabMode: 'overview', showWeatherInCalendar: true };
  const items = [{ kind: 'weather', size: 'large' }];
  const layout = { overview_widget_layout_v1: JSON.stringify({ version: 2, items }) };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ ...known, ...layout }));
  await app.restart();
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: now });
  await page.reload();

  const card = page.getByRole('region', { name: '天气', exact: true });
  const picture = (name: RegExp) => card.getByRole('img', { name });
  const temperature = () => temperatureAt(shanghai, now);
  await card.getByText('选择城市').waitFor();
  await card.click();
  await page.getByRole('dialog').getByRole('button', { name: '上海' }).click();
  await picture(new RegExp(`^今天 · 上海\\s.*当前${temperature()}°`)).waitFor();
  await picture(/^00:00/).waitFor();

  now += 4 * minute;
  await page.clock.runFor(4 * minute);
  await picture(new RegExp(`^今天 · 上海\\s.*当前${temperature()}°`)).waitFor();
  await picture(/^今天 · 2027-01-07/).waitFor();
  expect(await card.getByRole('region', { name: '24小时天气' }).innerText()).toMatch(/^现在\s.*\s01:00/);
  await page.locator('header').getByRole('img', { name: /^上海/ }).waitFor();

  await page.getByRole('button', { name: '日程', exact: true }).click();
  const day = (date: string) => page.getByRole('gridcell', { name: new RegExp(date) }).last();
  await day('1月9日').getByRole('button', { name: /° ~ / }).click();
  await page.getByRole('dialog').getByText('24小时天气预报').waitFor();
  await page.keyboard.press('Escape');
  expect(await day('1月9日').getAttribute('aria-selected')).toBe('false');
});
