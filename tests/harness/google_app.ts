import { GoogleServer } from '../servers/google_server.ts';
import { LinkedApp } from './linked_app.ts';

const timeZone = 'Asia/Shanghai';

/** In June 2025, such as "18T09:00"; a day alone is the one after the last. */
export function at(start: string, end: string) {
  const moment = (text: string) =>
    text.includes('T') ? { dateTime: `2025-06-${text}:00`, timeZone } : { date: `2025-06-${text}` };
  return { start: moment(start), end: moment(end) };
}

export type GoogleApp = LinkedApp<GoogleServer>;

export const GoogleApp = {
  async start(): Promise<GoogleApp> {
    return LinkedApp.start('google', await GoogleServer.start());
  },
};
