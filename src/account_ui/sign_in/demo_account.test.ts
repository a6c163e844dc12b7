import { expect, test, vi } from 'vitest';
import { isDemoAccountEmail, isDemoCredentials } from './demo_account.ts';

test('the examples have an account only where the build names one', () => {
  expect([isDemoAccountEmail(''), isDemoCredentials('', '')]).toEqual([false, false]);
  vi.stubEnv('VITE_DEMO_EMAIL', 'demo@example.com');
  vi.stubEnv('VITE_DEMO_PASSWORD', 'qzvf903217');
  expect(isDemoAccountEmail(' Demo@Example.com ')).toBe(true);
  const typed = ['qzvf903217', 'QZVF903217', 'qzvf903217 '];
  expect(typed.map(password => isDemoCredentials('demo@example.com', password))).toEqual([
    true,
    false,
    false,
  ]);
});
