import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { minute } from '../service_clock.ts';
import { openDatabase } from '../storage/database.ts';
import { Codes, type CodeUse, purposes } from './codes.ts';

const signUp: CodeUse = {
  purpose: purposes.signUp,
  channel: 'email',
  address: 'anna@example.com',
  place: 'home',
};
const [wrong, expired] = [-24, -25];

onEachDatabase(makeDatabase => {
  async function open() {
    const clock = new ManualClock(0);
    const database = await openDatabase(await makeDatabase());
    const codes = new Codes({ clock, database });
    const make = async (use = signUp) => String(await codes.make(use));
    const outcome = async (code: string, change: Partial<CodeUse> = {}) => {
      const use = { ...signUp, ...change };
      try {
        await codes.check(use, code);
        await database.transaction(sql => codes.use(sql, use, code));
        return 'good';
      } catch (refusal) {
        return (refusal as { code: number }).code;
      }
    };
    return { clock, make, outcome, [Symbol.asyncDispose]: () => database.close() };
  }
  const wrongFor = (code: string) => code.replace(/\d$/, digit => String((Number(digit) + 1) % 10));

  test('a code is good once, for one address and purpose, and for a while', async () => {
    await using opened = await open();
    const { clock, make, outcome } = opened;
    const code = await make();
    expect(await outcome(code, { address: 'ben@example.com' })).toBe(expired);
    expect(await outcome(code, { purpose: purposes.reset })).toBe(expired);
    expect(await outcome(wrongFor(code))).toBe(wrong);
    expect([await outcome(code), await outcome(code)]).toEqual(['good', expired]);

    const late = await make();
    clock.advance(10 * minute);
    expect(await outcome(late)).toBe(expired);
  });

  test('whoever guesses, and asks for codes for somebody else, takes nothing from them', async () => {
    await using opened = await open();
    const { make, outcome } = opened;
    const code = await make();
    for (const place of ['one', 'two', 'three']) {
      const other = await make({ ...signUp, place });
      const guesses = Array.from({ length: 20 }, () => outcome(wrongFor(other), { place }));
      expect((await Promise.all(guesses)).filter(guess => guess === wrong).length).toBeLessThanOrEqual(10);
    }
    // Only whoever has asked at home can still try.
    expect(await outcome(code, { place: 'elsewhere' })).toBe(expired);
    for (let guess = 0; guess < 4; guess++) expect(await outcome(wrongFor(code))).toBe(wrong);
    expect(await outcome(code)).toBe('good');
  });
});
