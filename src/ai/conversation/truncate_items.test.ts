import { expect, test } from 'vitest';
import { truncateItemsForService } from './truncate_items.ts';

test('What fits into a request, by bytes; a smaller item still finds room after a large one', () => {
  const items = [
    { id: '1', title: '周会', content: 'never sent' },
    { id: '2', title: '很长的标题'.repeat(9) },
    { id: '3', title: '散步' },
    { id: '4', title: '一' },
  ];
  const [first, , third, fourth] = items.map(({ id, title }) => ({ id, title }));
  const cut = { id: '2', title: '很长', truncated_fields: ['title'] };
  expect(truncateItemsForService(items, { maxTotalBytes: 62 })).toEqual({
    items: [first, third],
    omitted_count: 2,
  });
  expect(truncateItemsForService(items, { maxItems: 3, maxFieldChars: 2 })).toEqual({
    items: [first, cut, third],
    omitted_count: 1,
  });
  expect(truncateItemsForService(items.slice(3))).toEqual({ items: [fourth], omitted_count: 0 });
});
