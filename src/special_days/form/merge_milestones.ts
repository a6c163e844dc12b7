import { type Apart, changedParts, mergeNamed } from '../../base/record/merge_named.ts';
import type { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';

/**
 * Joins the milestones of a form with those that have changed elsewhere since, each day by itself. What was changed in
 * the form wins.
 */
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
