import { md5 } from '../../accounts/caldav/md5.ts';

/** The only form in which passwords leave the device. The service takes it for the password itself. */
export function hashPassword(password: string): string {
  return md5(password);
}
