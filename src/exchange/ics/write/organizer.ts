import type { CalendarAccount } from '../../../events/calendars/calendar_account.ts';

const dingTalkDomain = 'dingtalk.com';

/** The e-mail address that the events of an account name as their organizer, or null. */
export function organizerAddressFor({ url, server, email }: CalendarAccount): string | null {
  return isDingTalkServer(url || server) ? null : email || null;
}

/** Whether the events of this server name no organizer. */
export function isDingTalkServer(address: string): boolean {
  const host = URL.canParse(address) ? new URL(address).hostname : address;
  return host === dingTalkDomain || host.endsWith(`.${dingTalkDomain}`);
}
