import { randomBytes } from 'node:crypto';
import { lookup } from 'node:dns/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { findBrowser } from '../browser.ts';

/**
 * What this start of the app is called in the address of its page. Chromium knows that all names below "localhost" mean
 * this machine; Safari asks the system, and a Mac knows none of them.
 */
export async function findOwnName(): Promise<string> {
  // What is locked by fingerprint belongs to the end of the name, which stays the same.
  const name = `${randomBytes(8).toString('hex')}.calendar.localhost`;
  if (findBrowser()) return name;
  const isKnown = lookup(name).then(
    () => true,
    () => false,
  );
  // A system that asks the whole network for the name does not know it.
  return (await Promise.race([isKnown, wait(1_000, false, { ref: false })])) ? name : 'localhost';
}
