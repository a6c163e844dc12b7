import { expect, test } from 'vitest';
import { readFrames, readSyncEvent } from './sync_notices.ts';

async function* piecesOf(text: string, size: number) {
  const bytes = new TextEncoder().encode(text);
  for (let at = 0; at < bytes.length; at += size) yield bytes.slice(at, at + size);
}

test.each([1, 2, 7, 1000])('notices are read, in whatever pieces they come (%i bytes)', async size => {
  const text = [
    'data: {"action":"同步","data_type":"7"}',
    ': ping',
    'event: change\r\ndata:{"data_type":\r\ndata: "x"}',
    'data: [2]',
    'data: {"action"',
    'data: {"action":"not whole yet"}',
  ].join('\r\n\r\n');
  const events = [];
  for await (const frame of readFrames(piecesOf(text, size))) events.push(readSyncEvent(frame));
  expect(events).toEqual([{ action: '同步', dataType: 7 }, null, { action: '', dataType: null }, null, null]);
});
