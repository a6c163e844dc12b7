import crypto, { type ScryptOptions } from 'node:crypto';
import { syncBuiltinESMExports } from 'node:module';

// The service is slow with passwords on purpose, against guessing. Tests sign in so often that their processes hash
// quickly, unless FULL_STRENGTH is set.
const { scrypt } = crypto;
const quickScrypt = (
  password: string,
  salt: Buffer,
  length: number,
  options: ScryptOptions,
  done: (error: Error | null, hash: Buffer) => void,
) => scrypt(password, salt, length, process.env.FULL_STRENGTH ? options : { N: 2 }, done);
Object.assign(crypto, { scrypt: quickScrypt });
syncBuiltinESMExports();
