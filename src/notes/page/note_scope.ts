/*
 * Turns the filters and the keyword into the words above the list: a title, a path and a summary.
 * A keyword outranks the other filters, because a search covers all notes. After it a chosen group
 * outranks the view.
 */
import { filterSummary } from '../../groups/page/filter_summary.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import type { NoteFilter, NoteViewFilter } from './note_filter.ts';

type Groups = Pick<EntityGroupStore, 'defaultGroupName' | 'findGroup' | 'groupDisplayPath'>;

interface ShownNotes extends NoteFilter {
  readonly keyword: string;
}

/**
 * The record type demands a name for each view, so a new view without one does not compile.
 */
const viewNames: Readonly<Record<NoteViewFilter, string>> = {
  all: '全部',
  last7Days: '最近',
  starred: '星标',
  locked: '加锁',
  withDate: '有日期',
};

/** The title of the list. */
export function scopeTitle({ keyword, groupFilter, viewFilter }: ShownNotes, groups: Groups): string {
  if (keyword !== '') return '搜索结果 · 全部便签';
  // Compared with null, because '' is a real choice: the default group.
  return groupFilter === null ? viewNames[viewFilter] : groupLabel(groupFilter, groups);
}

/** The title of the list, and for a group also those above it. */
export function scopePath(shown: ShownNotes, groups: Groups): string {
  const { keyword, groupFilter } = shown;
  const hasGroup = keyword === '' && groupFilter !== null;
  return hasGroup ? groups.groupDisplayPath(groupFilter) : scopeTitle(shown, groups);
}

/** Says what the list is narrowed to. Null when there is nothing to clear. */
export function scopeSummary(shown: ShownNotes, groups: Groups): string | null {
  const { keyword, groupFilter, tagFilter, viewFilter } = shown;
  if (keyword !== '') return filterSummary({ scope: viewNames.all, keyword });
  // The view is named only when no group is chosen. A group 工作 with the tag 急 gives 全部 · 分组:工作 ·
  // 标签:急.
  return filterSummary({
    scope: groupFilter === null ? viewNames[viewFilter] : viewNames.all,
    group: groupFilter === null ? null : groupLabel(groupFilter, groups),
    tag: tagFilter,
  });
}

function groupLabel(uuid: string, groups: Groups): string {
  if (uuid === '') return groups.defaultGroupName;
  // A uuid may be known before its group has arrived, so a stand-by label takes the place of the
  // name.
  return groups.findGroup(uuid)?.name ?? '分组待同步';
}
