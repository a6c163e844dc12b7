import { md5 } from '../../accounts/caldav/md5.ts';

/** Passwords leave the device only in this form. To the service it is simply the password. */
export function hashPassword(password: string): string {
  return md5(password);
}
