/*
 * Feeds damaged, oversized and unknown settings through `fromItem` and checks what survives.
 */
import { expect, test } from 'vitest';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { AnniversaryMilestones } from './anniversary_milestones.ts';

const read = (anniversary: SpecialDateData['anniversary']) =>
  AnniversaryMilestones.fromItem({ specialData: new SpecialDateData({ type: 'anniversary', anniversary }) });

test('what is damaged in stored milestones costs nothing else', () => {
  // The first 520 wins over the second. 0 and 36_501 are out of range, '100' is not a number and
  // null not an object, so these four drop out.
  const nodes = [
    { days: 1000, label: '一二三四五六七八九十一二三' },
    { days: 520 },
    { days: 520, label: 'again' },
    ...[{ days: 0 }, { days: 36_501 }, { days: '100' }, null],
    { days: 100, label: '百日' },
  ];
  // `annual` is off only for `false`, `includeStart` on only for `true`, and a `reminder` other
  // than 0 or 2 reads as 1.
  const milestones = read({ version: 1, annual: 0, enabled: true, includeStart: 1, reminder: 3, nodes });
  expect(milestones.toJson()).toEqual({
    version: 2,
    annual: true,
    enabled: true,
    includeStart: false,
    reminder: 1,
    nodes: [
      { days: 100, label: '百日' },
      { days: 520, label: '520天' },
      { days: 1000, label: '一二三四五六七八九十一二' },
    ],
  });
  expect(read(milestones.toJson())).toEqual(milestones);
});

test('at most 32 milestones are read, settings of an unknown form are not', () => {
  const nodes = Array.from({ length: 40 }, (_, index) => ({ days: 40 - index }));
  // The limit applies in stored order, before sorting: 40 down to 9 are read, 8 to 1 are not.
  expect(read({ version: 2, nodes }).nodes.map(node => node.days)).toEqual(
    Array.from({ length: 32 }, (_, index) => index + 9),
  );
  // Versions are compared strictly, so '2' fails as well, and `enabled: true` is lost with the
  // rest.
  for (const version of [undefined, '2', 3]) {
    expect(read({ version, enabled: true, nodes })).toEqual(new AnniversaryMilestones());
  }
});
