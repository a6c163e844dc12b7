import { GoogleServer } from '../servers/google_server.ts';
import { LinkedApp } from './linked_app.ts';

const timeZone = 'Asia/Shanghai';

/**
 * Start and end of an event in June 2025, such as "18T09:00". Without hours it lasts whole days, up to the one after
 * the last.
 */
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
