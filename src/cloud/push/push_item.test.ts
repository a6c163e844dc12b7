import { expect, test } from 'vitest';
import { countBatchFit, normalisePushItem } from './push_item.ts';

const itemOf = (text: string) =>
  normalisePushItem({ clientId: 'a', data: { text } }, { remoteId: '', isDeletion: false });

test('an emoji goes as two escapes and is the same text over there', () => {
  const { data } = itemOf('买票 🎫');
  expect(data).toBe('{"text":"买票 \\ud83c\\udfab"}');
  expect(JSON.parse(data)).toEqual({ text: '买票 🎫' });
});

test('as many go together as one request takes', () => {
  const small = itemOf('');
  const bytes = (text: string) => new TextEncoder().encode(JSON.stringify({ data: [itemOf(text)] })).length;
  const half = itemOf('票'.repeat(43_000));
  const rest = 262_144 - bytes('票'.repeat(43_000)) - bytes('') + '{"data":[]}'.length - 1;
  const table = [
    [0, []],
    [50, Array(51).fill(small)],
    [1, [itemOf('a'.repeat(1_000_000)), small]],
    [2, [half, itemOf('a'.repeat(rest))]],
    [1, [half, itemOf('a'.repeat(rest + 1))]],
  ] as const;
  expect(table.map(([, items]) => countBatchFit(items))).toEqual(table.map(([count]) => count));
});
