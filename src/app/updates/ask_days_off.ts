import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { Device } from '../../platform/device.ts';

export const daysOffAddress = 'https://cdn.jsdelivr.net/gh/NateScarlet/holiday-cn@master';
const patience = { headLimit: durationOf({ seconds: 15 }), bodyLimit: durationOf({ seconds: 15 }) };

/**
 * Asks a public list for the days off and make-up workdays of this year and the next, as far as they are announced. The
 * result has the form of our own service. Fails without an answer for both years.
 */
export async function askDaysOff({
  http,
  clock,
  servers,
}: Pick<Device, 'http' | 'clock' | 'servers'>): Promise<readonly JsonObject[]> {
  const address = servers.daysOff ?? daysOffAddress;
  if (address === '') return [];
  const { year } = clock.today;
  const years = await Promise.all(
    [year, year + 1].map(async year => {
      const response = await http.send({ url: `${address}/${year}.json`, ...patience });
      // The list has no file for a year of which nothing is announced yet.
      if (response.status === 404) return { year, days: [] };
      if (response.status !== 200) throw new Error(`The list of days off answers with ${response.status}`);
      return { year, days: readDays(JSON.parse(await response.text())) };
    }),
  );
  // Holidays of a new year may begin in December. Such days stand in the file of the new year, and sometimes in both.
  const announced = years.filter(({ days }) => days.length > 0).map(({ year }) => String(year));
  const states = new Map(years.flatMap(({ days }) => days));
  return [...states]
    .filter(([date]) => announced.includes(date.slice(0, 4)))
    .map(([date, state]) => ({ date, state }));
}

function readDays(json: unknown): readonly (readonly [date: string, state: string])[] {
  if (!isJsonObject(json) || !Array.isArray(json.days))
    throw new TypeError('A list of days off was expected');
  return json.days.map(day => {
    const { date, isOffDay } = isJsonObject(day) ? day : {};
    if (typeof date !== 'string' || typeof isOffDay !== 'boolean') throw new TypeError('A day was expected');
    return [date.replaceAll('-', ''), isOffDay ? '休' : '班'];
  });
}
