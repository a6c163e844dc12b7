/*
 * Turns a password into a salted scrypt hash, and later repeats the hashing with the stored salt
 * to compare.
 */
import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

/**
 * The cost is not stored with the hash: after a change here, passwords hashed before would no
 * longer match.
 */
const cost = { N: 2 ** 14, r: 8, p: 5 };
const hashOf = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

/** Gives salt and hash, as they are stored. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await hashOf(password, salt, 32, cost);
  return `${salt.toString('hex')} ${hash.toString('hex')}`;
}

export async function isPasswordOf(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(' ');
  const expected = Buffer.from(hash, 'hex');
  // `timingSafeEqual` throws for unequal lengths, so the new hash is made as long as the stored
  // one.
  return timingSafeEqual(await hashOf(password, Buffer.from(salt, 'hex'), expected.length, cost), expected);
}
