/*
 * Tests that `Services` tells keys apart by name alone: two separate key objects still collide.
 */
import { expect, test } from 'vitest';
import { ServiceKey, Services } from './services.ts';

test('a second service under one name is an error at once', () => {
  const services = new Services().provide(new ServiceKey<string>('notes'), 'first');
  expect(() => services.provide(new ServiceKey<number>('notes'), 2)).toThrow('notes');
});
