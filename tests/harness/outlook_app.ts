import { type GraphBody, GraphServer } from '../servers/graph_server.ts';
import { LinkedApp } from './linked_app.ts';

const timeZone = 'Asia/Shanghai';

/**
 * Start and end of an event in June 2025, such as "18T09:00". Without hours it lasts whole days, up to the one after
 * the last.
 */
export function at(start: string, end: string): GraphBody {
  const isAllDay = !start.includes('T');
  const moment = (text: string) => ({
    dateTime: `2025-06-${text}${isAllDay ? 'T00:00' : ''}:00`,
    timeZone,
  });
  return { isAllDay, start: moment(start), end: moment(end) };
}

export type OutlookApp = LinkedApp<GraphServer>;

export const OutlookApp = {
  async start(): Promise<OutlookApp> {
    return LinkedApp.start('outlook', await GraphServer.start());
  },
};
