import { sha256 } from '../../../base/text/sha256.ts';
import type { UserProfile } from '../user_profile.ts';

/** Names an account so that its owner knows it again: 138****0000, an***@example.com. */
export function maskedAccountName({
  phone,
  email,
  nickname,
}: Pick<UserProfile, 'phone' | 'email' | 'nickname'>): string {
  const [name = '', domain] = email.trim().split('@');
  if (phone.trim()) return phone.trim().replace(/^(.{3}).*(.{4})$/u, '$1****$2');
  if (domain) return `${name.slice(0, name.length > 2 ? 2 : 1)}***@${domain}`;
  return `${[...nickname.trim()].slice(0, 1).join('') || '用户'}**`;
}

/** Marks by which the owner of these addresses is known again, while nobody can read an address out of them. */
export function addressMarks({ phone, email }: UserProfile): Promise<readonly string[]> {
  const addresses = [phone, email].map(address => address.trim().toLowerCase()).filter(Boolean);
  return Promise.all(addresses.map(sha256));
}
