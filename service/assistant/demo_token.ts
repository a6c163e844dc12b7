/*
 * Makes the token of the demo, and keeps it in a file if a folder is given.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export function newDemoToken(): string {
  return randomBytes(16).toString('base64url');
}

/** Gives the same token at each start: apps keep it for a while. */
export function loadDemoToken(folder: string | undefined): string {
  // Without a folder nothing is kept, and each call gives another token.
  if (folder === undefined) return newDemoToken();
  const path = join(folder, 'demo_token');
  const kept = existsSync(path) ? readFileSync(path, 'utf8') : '';
  // An empty file counts as none and is written anew.
  if (kept !== '') return kept;
  const token = newDemoToken();
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(path, token, { mode: 0o600 });
  return token;
}
