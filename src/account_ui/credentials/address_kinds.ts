/** The kinds of addresses with which users sign in, and to which their codes go. */
export type AddressKind = 'phone' | 'email';

const phoneNumberPattern = /^1\d{10}$/;
const emailAddressPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function isPhoneNumber(text: string): boolean {
  return phoneNumberPattern.test(text);
}

/** Why a text is no phone number, in words for the user; null for a number that may be one. */
export function validatePhoneText(text: string): string | null {
  if (text === '') return '请输入手机号';
  return isPhoneNumber(text) ? null : '请输入正确的手机号';
}

export function validateEmailText(text: string): string | null {
  if (text === '') return '请输入邮箱';
  return emailAddressPattern.test(text) ? null : '请输入正确的邮箱地址';
}

export const validateAddress: Readonly<Record<AddressKind, (text: string) => string | null>> = {
  phone: validatePhoneText,
  email: validateEmailText,
};
