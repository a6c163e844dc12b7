/*
 * Offers ready-made sets of milestones and finds out which of them a given set still equals. No
 * template is remembered in the settings handed in: the name is worked out anew from the contents,
 * so changing a template here also changes which settings are recognised as it.
 */
import type { AnniversaryMilestones, MilestoneDays } from './anniversary_milestones.ts';

export interface MilestoneTemplate {
  readonly name: string;
  readonly includeStart: boolean;
  readonly nodes: readonly MilestoneDays[];
}

/** Stands for milestones that the user put together. */
export const customTemplateName = '自定义纪念';

export const milestoneTemplates: readonly MilestoneTemplate[] = [
  {
    name: '恋爱纪念',
    includeStart: false,
    nodes: [
      { days: 100, label: '百日' },
      { days: 520, label: '520天' },
      { days: 1000, label: '千日' },
    ],
  },
  {
    name: '追思纪念',
    includeStart: true,
    nodes: [
      { days: 7, label: '头七' },
      { days: 49, label: '七七' },
      { days: 100, label: '百日' },
    ],
  },
  {
    name: '结婚纪念',
    includeStart: false,
    nodes: [
      { days: 100, label: '新婚百日' },
      { days: 365, label: '婚后365天' },
      { days: 1000, label: '婚后千日' },
    ],
  },
  {
    name: '宝宝成长',
    includeStart: false,
    nodes: [
      { days: 30, label: '出生30天' },
      { days: 100, label: '百日' },
      { days: 365, label: '出生365天' },
    ],
  },
  {
    name: '入职纪念',
    includeStart: false,
    nodes: [
      { days: 30, label: '入职30天' },
      { days: 100, label: '入职百日' },
      { days: 365, label: '入职365天' },
    ],
  },
];

/** Name of the template that the milestones still equal. */
export function templateNameOf({ includeStart, nodes }: AnniversaryMilestones): string {
  // The first match wins, so no two templates may agree in both the start setting and the nodes.
  const template = milestoneTemplates.find(
    candidate => candidate.includeStart === includeStart && areEqual(candidate.nodes, nodes),
  );
  return template?.name ?? customTemplateName;
}

/**
 * Nodes are compared by position, so templates must list theirs by rising days, and a renamed
 * label counts as a change.
 */
function areEqual(a: readonly MilestoneDays[], b: readonly MilestoneDays[]): boolean {
  // Without the length check, a list with one more node at its end would still pass as equal.
  return (
    a.length === b.length &&
    a.every(({ days, label }, index) => days === b[index]?.days && label === b[index]?.label)
  );
}
