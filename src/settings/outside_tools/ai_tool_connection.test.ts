/*
 * Copies twice with the same state object: the first write is refused once, the second reaches the
 * test clipboard. The later status must replace the failure, and the clipboard must then hold the
 * prompt.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AiToolConnectionState } from './ai_tool_connection.ts';

test('says whether the prompt was copied', async () => {
  await using device = await createTestDevice();
  const { clipboard } = device;
  const connection = new AiToolConnectionState({ prompt: '请使用', clipboard });
  vi.spyOn(clipboard, 'write').mockRejectedValueOnce(new Error('refused'));
  await connection.copy();
  expect(connection.copyStatusText).toMatch('复制失败');
  await connection.copy();
  expect(connection.copyStatusText).toMatch('已复制');
  expect(clipboard.content).toEqual({ text: '请使用' });
});
