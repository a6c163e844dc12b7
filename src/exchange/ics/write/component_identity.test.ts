import { expect, test } from 'vitest';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import {
  componentOf,
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from './component_identity.ts';

test('each event of a file has a remote id of its own that leads back to the file', () => {
  const changedDay = new CalendarEvent({ icsUid: 'u 1', recurrenceId: '20260306' });
  const id = icsComponentIdentity('/dav/1.ics', changedDay);
  expect(id).toBe('/dav/1.ics#cvcal-component=UID%3Au%201%3BRECURRENCE-ID%3A20260306');
  expect(icsComponentIdentity('', new CalendarEvent({}), 2)).toBe('#cvcal-component=UID%3ANO-UID-2');
  expect([id, '/dav/1.ics'].map(componentOf)).toEqual([{ uid: 'u 1', recurrenceId: '20260306' }, null]);
  expect([id, '/dav/1.ics'].map(stripComponentMarker)).toEqual(['/dav/1.ics', '/dav/1.ics']);
  expect([id, '/dav/1.ics'].map(hasComponentMarker)).toEqual([true, false]);
});
