import { ServiceKey } from '../../app_state/services.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';

/** Opens the examples, in place of an account of the service. */
export interface DemoSignIn {
  signInDemo(email: string, password: string): Promise<ApiResult<UserProfile>>;
}

export const demoSignInKey = new ServiceKey<DemoSignIn>('demoSignIn');

// Settings of the build. Without them there is no demo account.
export const demoEmail = (): string => import.meta.env.VITE_DEMO_EMAIL ?? '';
export const demoPassword = (): string => import.meta.env.VITE_DEMO_PASSWORD ?? '';

export function isDemoAccountEmail(account: string): boolean {
  return demoEmail() !== '' && account.trim().toLowerCase() === demoEmail();
}

export function isDemoCredentials(email: string, password: string): boolean {
  return isDemoAccountEmail(email) && isDemoPassword(password);
}

export function isDemoPassword(password: string): boolean {
  return demoPassword() !== '' && password === demoPassword();
}
