import { type Apart, changedParts, mergeNamed } from '../../base/record/merge_named.ts';
import type { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';

/** What was changed in a form, on top of what has changed elsewhere since: each day by itself. */
export function mergeMilestones(versions: Apart<AnniversaryMilestones>): AnniversaryMilestones {
  const { mine, theirs, previous } = versions;
  return theirs.copyWith({
    ...changedParts(versions, [['annual'], ['enabled'], ['includeStart'], ['reminder']]),
    nodes: mergeNamed(
      { mine: mine.nodes, theirs: theirs.nodes, previous: previous.nodes },
      {
        nameOf: ({ days }) => days,
        merge: node => (node.mine.label === node.previous.label ? node.theirs : node.mine),
      },
    ),
  });
}
