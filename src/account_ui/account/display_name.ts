import type { UserProfile } from '../../cloud/session/user_profile.ts';

/** The name of an account: its nickname, or what the user signs in with. */
export function accountDisplayName({ nickname, phone, email }: UserProfile): string {
  return [nickname, phone, email].map(text => text.trim()).find(Boolean) ?? '用户';
}
