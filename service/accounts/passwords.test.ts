/*
 * Hashes a password once and compares the stored text with the same password and with one that
 * differs only in a capital letter.
 */
import { expect, test, vi } from 'vitest';
import { hashPassword, isPasswordOf } from './passwords.ts';

test('at full strength, which other tests do without, a password is known by its hash, and no other', async () => {
  vi.stubEnv('FULL_STRENGTH', '1');
  const stored = await hashPassword('secret');
  expect(await isPasswordOf('secret', stored)).toBe(true);
  expect(await isPasswordOf('Secret', stored)).toBe(false);

  vi.unstubAllEnvs();
  expect(await isPasswordOf('secret', stored)).toBe(false);
});
