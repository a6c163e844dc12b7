import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { ForecastServer } from '../../tests/servers/forecast_server.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { minute } from '../service_clock.ts';

test('gives the weather of any place as the app shows it, and asks for it every half hour', async () => {
  const clock = new ManualClock(Date.UTC(2026, 5, 18, 1, 30));
  await using server = await ForecastServer.start({ now: () => clock.instant });
  await using service = await TestService.start({ clock, forecast: server.addresses });
  const ask = async (place: object) => {
    const { status, city, data } = await service.ask('GET /weather/query', place);
    const days = data as readonly { date: string; hours: readonly unknown[] }[] | undefined;
    return [status, city, days?.length, days?.[0]?.date, days?.[0]?.hours.length];
  };

  const shenzhen = [200, '深圳', 8, '2026-06-18', 24];
  expect(await ask({ cityid: '101280601' })).toEqual(shenzhen);
  expect(await ask({ city: '深圳市' })).toEqual(shenzhen);
  // It is still the evening before.
  expect(await ask({ lat: '40.712800', lng: '-74.006000' })).toEqual([200, '', 8, '2026-06-17', 24]);
  expect(await ask({})).toEqual([200, '', 0, undefined, undefined]);
  expect((await ask({ lat: 'north', lng: 'west' }))[0]).toBe(400);
  expect(server.requests).toHaveLength(4);

  server.mannerOf = () => 429;
  expect(await ask({ cityid: '101280601' })).toEqual(shenzhen);
  clock.advance(30 * minute);
  expect((await ask({ cityid: '101280601' }))[0]).toBe(503);
  server.mannerOf = () => 'whole';
  expect(await ask({ cityid: '101280601' })).toEqual(shenzhen);
});
