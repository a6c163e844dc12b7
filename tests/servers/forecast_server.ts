import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { DateTime } from '../../src/base/time/date_time.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';
import type { Coordinates } from '../../src/platform/position.ts';
import { dailyValues, hourlyPollution, hourlyValues } from './made_up_weather.ts';

/**
 * How the server answers. Gaps: much is not known. Cut: half of the text. Silent: nothing, ever. A number is the status
 * of a refusal.
 */
export type Manner = 'whole' | 'gaps' | 'cut' | 'silent' | `after${number}s` | number;

interface ForecastRequest extends Coordinates {
  readonly path: string;
}

const hourMs = 3_600_000;

/** A server that speaks as the public forecast does. `await using` ends it. */
export class ForecastServer implements AsyncDisposable {
  /** All requests, oldest first. */
  readonly requests: ForecastRequest[] = [];
  mannerOf: (request: ForecastRequest) => Manner = () => 'whole';
  private readonly server = createServer((request, response) => void this.answer(request, response));

  private constructor(private readonly now: () => number) {}

  /** The first day of all forecasts is that of `now`. */
  static async start({ port = 0, now = Date.now } = {}): Promise<ForecastServer> {
    const forecasts = new ForecastServer(now);
    forecasts.server.listen(port, '127.0.0.1');
    await once(forecasts.server, 'listening');
    return forecasts;
  }

  /** The addresses that the app has to be told. */
  get addresses() {
    const address = `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
    return { forecast: `${address}/v1/forecast`, airQuality: `${address}/v1/air-quality` };
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.server.closeAllConnections();
    this.server.close();
    await once(this.server, 'close');
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname: path, searchParams: query } = new URL(request.url ?? '', this.addresses.forecast);
    if (request.method === 'PUT') {
      const manner = query.get('as') ?? 'whole';
      this.mannerOf = () => (Number(manner) || manner) as Manner;
      response.end();
      return;
    }
    const place = { latitude: Number(query.get('latitude')), longitude: Number(query.get('longitude')) };
    const manner = this.mannerOf({ path, ...place });
    this.requests.push({ path, ...place });
    if (manner === 'silent') return;
    const [, seconds] = /^after(.+)s$/.exec(String(manner)) ?? [];
    if (seconds) await wait(Number(seconds) * 1000, undefined, { ref: false });

    const mistake = findMistake(path, query);
    const status = typeof manner === 'number' ? manner : mistake ? 400 : 200;
    const reply =
      status === 200
        ? this.forecastOf(place, query, manner === 'gaps')
        : { error: true, reason: mistake ?? 'As was wanted' };
    const text = JSON.stringify(reply);
    response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' });
    response.end(manner === 'cut' ? text.slice(0, text.length / 2) : text);
  }

  private forecastOf(place: Coordinates, query: URLSearchParams, hasGaps: boolean) {
    const zone = zoneAsked(place, query);
    const offset = zone?.offsetAt(this.now()) ?? 0;
    // The public forecast gives each day 24 hours, also when the clocks change.
    const midnight = DateTime.fromInstant(this.now() + offset).date.reading - offset;
    const days = Number(query.get('forecast_days') ?? 7);
    const table = (names: string | null, values: typeof hourlyValues, count: number, step: number) => {
      const times = Array.from({ length: count }, (_, row) => midnight + row * step);
      const columns = (names?.split(',') ?? []).map((name, column) => [
        name,
        times.map((time, row) => (hasGaps && (row + column) % 3 === 0 ? null : values[name]?.(place, time))),
      ]);
      return { time: times.map(time => time / 1000), ...Object.fromEntries(columns) };
    };
    return {
      ...place,
      utc_offset_seconds: offset / 1000,
      timezone: zone?.name,
      hourly: table(query.get('hourly'), { ...hourlyValues, ...hourlyPollution }, days * 24, hourMs),
      ...(query.has('daily') && { daily: table(query.get('daily'), dailyValues, days, 24 * hourMs) }),
    };
  }
}

/** The time zone of an answer. "auto" is that of the place; here the world has two. */
function zoneAsked({ longitude }: Coordinates, query: URLSearchParams) {
  const name = query.get('timezone') ?? '';
  return findZone(name === 'auto' ? (longitude < 0 ? 'America/New_York' : 'Asia/Shanghai') : name);
}

/** Finds what the documentation does not allow. */
function findMistake(path: string, query: URLSearchParams): string | null {
  const isAir = path === '/v1/air-quality';
  const known = { hourly: isAir ? hourlyPollution : hourlyValues, daily: isAir ? {} : dailyValues };
  for (const [table, values] of Object.entries(known)) {
    const stranger = query
      .get(table)
      ?.split(',')
      .find(name => !(name in values));
    if (stranger !== undefined) return `Cannot initialize ${table} from invalid String value ${stranger}.`;
  }
  if (!(Math.abs(Number(query.get('latitude') ?? 'none')) <= 90))
    return 'Latitude must be in range of -90 to 90°.';
  if (!zoneAsked({ latitude: 0, longitude: 0 }, query)) return 'Invalid timezone';
  if (Number(query.get('forecast_days')) > (isAir ? 7 : 16)) return 'Forecast days is invalid.';
  return query.get('timeformat') === 'unixtime' ? null : 'Only unixtime is known here';
}
