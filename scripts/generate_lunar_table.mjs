// node scripts/generate_lunar_table.mjs: writes assets/lunar_table.txt by the rules of GB/T 33661: new moons
// and solar terms as China's clocks show them, and the first month without a principal term is the leap month.
//
// One line a year: the first day of the lunar year, its leap month or 0, for each of its months 1 for 30 days and 0
// for 29, and the 24 solar terms of the solar year from 小寒 to 冬至: minutes since the one before, the first one since
// the year began, each as three digits of base 36.
import { writeFileSync } from 'node:fs';
import { deltat, elp, nutation, planetposition, solar } from 'astronomia';
import moonSeries from 'astronomia/data/elpMppDe';
import earthSeries from 'astronomia/data/vsop87Bearth';

const firstYear = 1899;
const lastYear = 2101;

/**
 * Where the official calendar decided otherwise, by minutes in 1906 and by seconds in 2057: the computed day of the new
 * moon and the published one.
 */
const published = new Map([
  ['1906-04-23', '1906-04-24'],
  ['2057-09-29', '2057-09-28'],
]);

const turn = 2 * Math.PI;
const tropicalYear = 365.2422;
const lunation = 29.530588;
const j2000 = 2_451_545;
const unixEpoch = 2_440_587.5;

const earth = new planetposition.Planet(earthSeries);
const moon = new elp.Moon(moonSeries);

const terms = [];
for (let year = firstYear - 1; year <= lastYear + 1; year++) {
  for (let index = 0; index < 24; index++) {
    const estimate = j2000 + 5 + (year - 2000) * tropicalYear + (index * tropicalYear) / 24;
    terms.push(civilSeconds(timeOf(sunLongitude, ((285 + index * 15) * turn) / 360, estimate, tropicalYear)));
  }
}
const termOf = (year, index) => terms[(year - firstYear + 1) * 24 + index];

const newMoons = [];
for (
  let day = termOf(firstYear - 1, 20) / 86_400;
  day < termOf(lastYear + 1, 23) / 86_400 + 30;
  day += lunation
) {
  newMoons.push(publishedDay(dayOf(civilSeconds(timeOf(moonFromSun, 0, day + unixEpoch, lunation)))));
}

const months = [];
for (let year = firstYear; year <= lastYear + 1; year++) months.push(...monthsBetweenSolstices(year));

const lines = [];
for (let year = firstYear; year <= lastYear; year++) {
  const own = months.filter(month => month.year === year);
  const leap = own.find(month => month.isLeap)?.number ?? 0;
  const lengths = own.map(month => month.length - 29).join('');
  lines.push(`${isoDay(own[0].firstDay)} ${leap} ${lengths} ${termText(year)}\n`);
}
writeFileSync(new URL('../assets/lunar_table.txt', import.meta.url), lines.join(''));

/** The months from the one that holds the winter solstice before a year to the one before the next solstice. */
function monthsBetweenSolstices(year) {
  const first = newMoons.findLastIndex(day => day <= dayOf(termOf(year - 1, 23)));
  const end = newMoons.findLastIndex(day => day <= dayOf(termOf(year, 23)));
  const principalTerms = Array.from({ length: 13 }, (_, index) => dayOf(termOf(year - 1, 23 + index * 2)));
  const holdsNone = index => !principalTerms.some(day => day >= newMoons[index] && day < newMoons[index + 1]);

  const result = [];
  let number = 10;
  let leapIsOpen = end - first === 13;
  for (let index = first; index < end; index++) {
    const isLeap = leapIsOpen && holdsNone(index);
    if (isLeap) leapIsOpen = false;
    else number = (number % 12) + 1;
    const length = newMoons[index + 1] - newMoons[index];
    // These months begin with the 11th and the 12th of the lunar year before.
    const lunarYear = number > 10 ? year - 1 : year;
    result.push({ year: lunarYear, number, isLeap, firstDay: newMoons[index], length });
  }
  return result;
}

function termText(year) {
  const yearStart = Date.UTC(year, 0, 1) / 60_000;
  let last = yearStart;
  return Array.from({ length: 24 }, (_, index) => {
    const minute = roundedMinute(termOf(year, index));
    const step = minute - last;
    last = minute;
    return step.toString(36).padStart(3, '0');
  }).join('');
}

/** Rounds to the nearest minute, but never past midnight. */
function roundedMinute(seconds) {
  return Math.min(Math.round(seconds / 60), (dayOf(seconds) + 1) * 1440 - 1);
}

function publishedDay(day) {
  const text = published.get(isoDay(day));
  return text ? Date.parse(text) / 86_400_000 : day;
}

function isoDay(day) {
  return new Date(day * 86_400_000).toISOString().slice(0, 10);
}

function dayOf(seconds) {
  return Math.floor(seconds / 86_400);
}

function sunLongitude(time) {
  return solar.apparentVSOP87(earth, time).lon;
}

function moonFromSun(time) {
  return moon.position(time).lon + nutation.nutation(time)[0] - sunLongitude(time);
}

/** The time near `estimate` at which an angle that turns once in `period` days has a value. */
function timeOf(angleAt, angle, estimate, period) {
  let time = estimate;
  let step = 1;
  while (Math.abs(step) > 1e-7) {
    const missing = (((angle - angleAt(time)) % turn) + 1.5 * turn) % turn;
    step = (missing / turn - 0.5) * period;
    time += step;
  }
  return time;
}

/** Seconds since 1970 by the clocks of China: UTC+8, before 1929 Beijing mean time. */
function civilSeconds(time) {
  const year = 2000 + (time - j2000) / tropicalYear;
  const seconds = (time - unixEpoch) * 86_400 - deltat.deltaT(year);
  const isBefore1929 = seconds < Date.UTC(1928, 11, 31, 16) / 1000;
  return seconds + (isBefore1929 ? 7 * 3600 + 45 * 60 + 40 : 8 * 3600);
}
