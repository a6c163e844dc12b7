/*
 * Describes what the notes can be narrowed to, as data for a navigation panel that stands beside
 * the list, in a sheet or in a drawer. Labels and numbers are taken from the page when the
 * function is called, so it has to be called again after a change. The handlers act on the page
 * and then report to the caller, which lets a drawer close. Those that wait for a dialog check
 * afterwards whether the page still exists.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import { reorderGroups } from '../../groups/manage/reorder_groups.ts';
import { showGroupEditDialog } from '../../groups/manage/show_group_edit_dialog.tsx';
import { showGroupManagerSheet } from '../../groups/manage/show_group_manager_sheet.tsx';
import { groupItems } from '../../groups/navigation/group_items.tsx';
import type { GroupNavigation } from '../../groups/navigation/group_navigation.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import type { MenuIcon } from '../../ui_common/menus/menu_section.ts';
import { editTagFromNavigation } from './edit_tag.ts';
import type { NoteViewFilter } from './note_filter.ts';
import type { NotesPageState } from './notes_page.ts';

/**
 * The order here is the order in the navigation.
 */
const views: readonly { readonly view: NoteViewFilter; readonly label: string; readonly icon: MenuIcon }[] = [
  { view: 'all', label: '全部便签', icon: NotesRounded },
  { view: 'last7Days', label: '最近', icon: HistoryRounded },
  { view: 'starred', label: '星标', icon: StarBorderRounded },
  { view: 'locked', label: '加锁', icon: LockOutlined },
  { view: 'withDate', label: '有日期', icon: CalendarTodayOutlined },
];

/** What the list of notes can be narrowed to. In a drawer, `onChosen` closes it. */
export function noteNavigation(page: NotesPageState, onChosen?: () => void): GroupNavigation {
  const { services } = page.props;
  const groups = services.get(noteGroupsKey);
  const { counts, keyword, groupFilter, viewFilter, tagFilter } = page;
  // A search looks through all notes whatever the filters are, so no view, group or tag is marked
  // meanwhile.
  const isSearching = keyword !== '';
  // Only makes the handler; nothing happens until that is called. The page changes first, then the
  // caller is told.
  const choose = (change: () => void) => () => {
    change();
    onChosen?.();
  };
  // A view is marked only while no group is chosen. With a group chosen and the view 'all', the
  // group is marked and 全部便签 is not.
  return {
    title: '便签',
    views: views.map(({ view, label, icon }) => ({
      key: `view:${view}`,
      label: view === 'all' && onChosen ? '全部' : label,
      icon,
      count: counts.ofView(view),
      selected: !isSearching && groupFilter === null && viewFilter === view,
      onChoose: choose(() => page.selectView(view)),
    })),
    groups: groupItems({
      services,
      groups,
      counts: counts.ofGroup,
      chosen: isSearching ? null : groupFilter,
      // The second pair of brackets runs the handler at once, since the uuid is known only now.
      onChoose: uuid => choose(() => page.selectGroup(uuid))(),
    }),
    tags: [...counts.ofTag].map(([tag, count]) => ({
      key: `tag:${tag}`,
      label: tag,
      count,
      selected: !isSearching && tagFilter === tag,
      onChoose: choose(() => page.toggleTag(tag)),
    })),
    async onNewGroup() {
      const uuid = await showGroupEditDialog(services, groups);
      // Null comes from a dialog that made no group. The page may have gone while the dialog was
      // open, and must not be changed then.
      if (uuid !== null && !page.isGone) choose(() => page.selectGroup(uuid))();
    },
    async onManageGroups() {
      const chosen = await showGroupManagerSheet(services, groups, {
        title: '管理分组',
        highlighted: groupFilter,
        counts: {
          // Read from the page at each call, unlike the counts taken above, so the open sheet can
          // follow changes. A group without notes has no entry in the map and counts as 0.
          total: () => page.counts.total,
          ofGroup: uuid => page.counts.ofGroup.get(uuid) ?? 0,
          source: page.changes,
        },
      });
      if (page.isGone) return;
      // A sheet closed without a choice leaves the filter alone, but the caller is told either
      // way, so a drawer closes too.
      if (chosen) page.selectGroup(chosen.uuid);
      onChosen?.();
    },
    onReorderGroups: (from, gap) => reorderGroups(services, groups, from, gap),
    batchLabel: '批量整理便签',
    onBatchOrganise: choose(() => page.startOrganising()),
    // Does not go through the handler above, so a drawer stays open behind the dialog.
    onEditTag: tag => void editTagFromNavigation(page, tag),
  };
}
