/*
 * Checks how tags are ordered and merged for the picker.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { tagsForPicker } from './tag_picker_items.ts';

test('tags used last come first, and those of one name are one', () => {
  const used = DateTime.wall(2027, 1, 4);
  const tags = [
    new TodoTag({ id: 'a', name: '家庭', color: 1 }),
    new TodoTag({ id: 'b', name: '工作', color: 2, lastUsedAt: used }),
    new TodoTag({ id: 'c', cloudId: '7', name: ' 工作 ', color: 3, lastUsedAt: used.addDays(1) }),
  ];
  // Tag c was used a day after b, so it leads and lends the entry its key and colour; its cloud id
  // and b follow as other keys. Tag a was never used and comes last.
  expect(tagsForPicker(tags)).toEqual([
    { key: 'c', otherKeys: ['7', 'b'], label: '工作', color: 3 },
    { key: 'a', otherKeys: [], label: '家庭', color: 1 },
  ]);
});
