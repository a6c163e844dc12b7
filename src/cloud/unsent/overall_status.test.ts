/*
 * Checks how `overallStatus` ranks its facts. Each case starts from the calm facts and overrides
 * only what it is about: the first table turns on a fact together with all that rank below it, the
 * second leaves the facts calm and varies only the states of the changes.
 */
import { expect, test } from 'vitest';
import { type ChangeState, overallStatus, type SyncFacts, type SyncStatusGlobal } from './overall_status.ts';

/**
 * The order of the keys matters: the first table reads from it which facts come later, so
 * `changes` has to stay last.
 */
const calm: SyncFacts = {
  isPaused: false,
  havePeriodsFailed: false,
  arePeriodsBusy: false,
  isSessionExpired: false,
  isQueueDamaged: false,
  isPulling: false,
  lacksRows: false,
  areAccountsBusy: false,
  changes: [],
};

/** Each fact outranks all that come after it. */
test.each<[keyof SyncFacts, SyncStatusGlobal]>([
  ['isPaused', 'paused'],
  ['havePeriodsFailed', 'failed'],
  ['arePeriodsBusy', 'syncing'],
  ['isSessionExpired', 'failed'],
  ['isQueueDamaged', 'failed'],
  ['isPulling', 'syncing'],
  ['lacksRows', 'failed'],
  ['areAccountsBusy', 'syncing'],
])('%s: %s, whatever comes after it', (name, status) => {
  const names = Object.keys(calm) as (keyof SyncFacts)[];
  // -1 leaves out `changes`, which is no boolean.
  const further = names.slice(names.indexOf(name), -1).map(later => [later, true]);
  expect(overallStatus({ ...calm, ...Object.fromEntries(further), changes: ['failed'] })).toBe(status);
});

test.each<[readonly ChangeState[], SyncStatusGlobal]>([
  [[], 'allSynced'],
  [['failed', 'sending'], 'syncing'],
  [['failed', 'due'], 'syncing'],
  [['failed', 'blocked'], 'failed'],
  [['failed', 'waiting'], 'syncing'],
  [['blocked'], 'syncing'],
])('with changes that are %j: %s', (changes, status) => {
  expect(overallStatus({ ...calm, changes })).toBe(status);
});
