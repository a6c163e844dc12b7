/*
 * Builds small trees from names and parents and checks listing, depth, paths, scope and counts.
 * The names double as uuids, so expected results read as names. The samples include deleted
 * parents, parents that are not there and circles.
 */
import { expect, test } from 'vitest';
import { NoteGroupEntity } from './group_entity.ts';
import { GroupTree } from './group_tree.ts';

class SampleTree extends GroupTree {
  /** Takes names with their parents: ['周报', '工作'] is 周报 in 工作. A leading minus marks a deleted group. */
  constructor(...groups: readonly (readonly [name: string, parent?: string])[]) {
    super();
    this.putEntities(
      groups.map(([name, parent = ''], place) => {
        const uuid = name.replace('-', '');
        const data = {
          entity_type: 'group',
          uuid,
          name: uuid,
          parent_uuid: parent,
          sort_order: String(place),
          color: 0x2196f3,
        };
        return new NoteGroupEntity({ data, isDeleted: name.startsWith('-') });
      }),
    );
  }
}

const listOf = (tree: GroupTree) => tree.groupsInTreeOrder.map(({ uuid }) => uuid).join(' ');

test('lists every live group once, whatever became of its parent', () => {
  const tree = new SampleTree(
    ['周报', '工作'],
    ['旧', '删'],
    ['工作'],
    ['圈', '环'],
    ['环', '圈'],
    ['新', '未到'],
    ['-删'],
  );
  // 旧 and 新 have no live parent and count as top groups, so the top is 旧 (1), 工作 (2), 新 (5). 圈 and
  // 环 are reached from no top group and come last.
  expect(listOf(tree)).toBe('旧 工作 周报 新 圈 环');
  // Depth follows stored parents, even deleted or absent ones: 旧 passes through 删 and gives 2,
  // though it is listed at the top. A circle stops at the first repeat.
  expect(['工作', '周报', '旧', '新', '圈'].map(uuid => tree.groupDepth(uuid))).toEqual([1, 2, 2, 2, 2]);
  expect(['周报', '旧', '新', '未到', ''].map(uuid => tree.groupDisplayPath(uuid))).toEqual([
    '工作 / 周报',
    '旧',
    '分组待同步 / 新',
    '分组待同步',
    '默认',
  ]);
});

test('what lay in a deleted group belongs to the next one above', () => {
  const tree = new SampleTree(['工作'], ['-周报', '工作'], ['-一季度', '周报'], ['-甲', '乙'], ['-乙', '甲']);
  // A deleted circle ends in the default group, while the unknown 未到 is not known to be deleted
  // and stays itself.
  expect(['一季度', '工作', '甲', '未到', ''].map(uuid => tree.nearestLiveGroup(uuid))).toEqual([
    '工作',
    '工作',
    '',
    '未到',
    '',
  ]);
  const items = ['一季度', '工作', '甲', '未到', ''];
  const scopeOf = (chosen: string | null) => items.filter(uuid => tree.isInGroupScope(uuid, chosen));
  expect(scopeOf(null)).toEqual(items);
  expect(scopeOf('工作')).toEqual(['一季度', '工作']);
  expect(scopeOf('')).toEqual(['甲', '']);
});

test('a group counts what is in the groups inside it, the default group only its own', () => {
  const tree = new SampleTree(['工作'], ['周报', '工作'], ['-删', '周报']);
  const counts = tree.itemCountsByGroup(['周报', '删', '工作', '', '周报']);
  // 周报 has 2 items of its own and 1 from the deleted 删, which makes 3; 工作 adds its own 1 to these,
  // which makes 4.
  expect(Object.fromEntries(counts)).toEqual({ '': 1, 工作: 4, 周报: 3 });
  expect(new SampleTree().itemCountsByGroup([])).toEqual(new Map([['', 0]]));
});
