import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { minute } from '../service_clock.ts';
import { Codes, purposes } from './codes.ts';

const anna = 'anna@example.com';

test('a code is good once, for one address and purpose, and for a while', () => {
  const clock = new ManualClock(0);
  const codes = new Codes(clock);
  const outcome = (code: string, address = anna, purpose: '1' | '3' = purposes.signUp) => {
    try {
      codes.use(purpose, 'email', address, code);
      return 'good';
    } catch (refusal) {
      return (refusal as { code: number }).code;
    }
  };
  const wrongFor = (code: string) => code.replace(/\d$/, digit => String((Number(digit) + 1) % 10));
  const [wrong, expired] = [-24, -25];

  const code = codes.make(purposes.signUp, anna);
  expect(outcome(code, 'ben@example.com')).toBe(expired);
  expect(outcome(code, anna, purposes.reset)).toBe(expired);
  expect([outcome(wrongFor(code)), outcome(code), outcome(code)]).toEqual([wrong, 'good', expired]);

  const late = codes.make(purposes.signUp, anna);
  clock.advance(10 * minute);
  expect(outcome(late)).toBe(expired);

  const guessed = codes.make(purposes.signUp, anna);
  expect(Array.from({ length: 5 }, () => outcome(wrongFor(guessed)))).toEqual(Array(5).fill(wrong));
  expect(outcome(guessed)).toBe(expired);
});
