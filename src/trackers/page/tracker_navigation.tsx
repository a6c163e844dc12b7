/*
 * Turns the page state into the description of groups, views and tags that a column, sheet or
 * drawer can draw. Labels, counts and selected marks are fixed when it is built, so it has to be
 * built again when counts or filter change; the page does so whenever `counts` is another object.
 * Choices of a view or group run through one helper, which ends batch mode before the filter
 * changes. Tags go to the filter directly.
 */
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import { countsByGroup } from '../../groups/manage/counts_by_group.ts';
import { reorderGroups } from '../../groups/manage/reorder_groups.ts';
import { showGroupEditDialog } from '../../groups/manage/show_group_edit_dialog.tsx';
import { showGroupManagerSheet } from '../../groups/manage/show_group_manager_sheet.tsx';
import { groupItems } from '../../groups/navigation/group_items.tsx';
import type { GroupNavigation } from '../../groups/navigation/group_navigation.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { openTrackerTagSheet } from '../list/tracker_tags.tsx';
import { tagColorFor } from '../look/tag_color.ts';
import { editTrackerTag } from './edit_tracker_tag.tsx';
import type { TrackerPageState } from './tracker_page.ts';

/** What the list of trackers can be narrowed to. In a drawer, `onChosen` closes it. */
export function trackerNavigation(page: TrackerPageState, onChosen?: () => void): GroupNavigation {
  const { services } = page.props;
  const groups = services.get(recordGroupsKey);
  const trackers = services.get(recordManagerKey);
  const { counts, filter } = page;
  const { timeFilter, starOnly, lockedOnly, groupUuid } = filter;
  // The time views are marked only if nothing else is chosen. With `starOnly` on and `timeFilter`
  // at 'all', just the star view is marked, not the first one as well.
  const isOfTime = !starOnly && !lockedOnly && groupUuid === null;

  // Returns a handler and does nothing yet. When run, it first empties the batch selection, so
  // names chosen in the old scope are not carried into the new one, then selects the scope and
  // last closes the drawer, if there is one.
  const choose = (scope: Parameters<typeof filter.select>[0]) => () => {
    page.exitBatchModeThen(() => filter.select(scope));
    onChosen?.();
  };
  return {
    title: '追踪记录',
    views: [
      {
        key: 'view:all',
        label: onChosen ? '全部' : '全部追踪',
        icon: FormatListBulletedRounded,
        count: counts.ofTime.all,
        selected: isOfTime && timeFilter === 'all',
        onChoose: choose({}),
      },
      {
        key: 'view:last7Days',
        label: '近7天',
        icon: HistoryRounded,
        count: counts.ofTime.last7Days,
        selected: isOfTime && timeFilter === 'last7Days',
        onChoose: choose({ timeFilter: 'last7Days' }),
      },
      {
        key: 'view:star',
        label: '星标',
        icon: StarBorderRounded,
        count: counts.starred,
        selected: starOnly,
        onChoose: choose({ starOnly: true }),
      },
      {
        key: 'view:locked',
        label: '加锁',
        icon: LockOutlined,
        count: counts.locked,
        selected: lockedOnly,
        onChoose: choose({ lockedOnly: true }),
      },
    ],
    groups: groupItems({
      services,
      groups,
      counts: counts.ofGroup,
      chosen: groupUuid,
      // `choose` only makes the handler, hence the second pair of brackets: without it a press on
      // a group would do nothing.
      onChoose: uuid => choose({ groupUuid: uuid })(),
    }),
    tags: [...counts.ofTag].map(([tag, count]) => ({
      key: `tag:${tag}`,
      label: tag,
      color: tagColorFor(tag),
      count,
      selected: filter.selectedTags.has(tag),
      // Skips `choose`, so trackers stay chosen while tags hide or show them. With several tags
      // allowed the drawer stays open for the next one; otherwise it closes after the first.
      onChoose() {
        filter.toggleTag(tag);
        if (!filter.multiTag) onChosen?.();
      },
    })),
    multipleTags: { isOn: filter.multiTag, toggle: () => filter.toggleMultiTag() },
    // A cancelled dialog gives null and changes nothing; the drawer stays. The page may have gone
    // while the dialog was open, so that is asked before the new group is selected.
    async onNewGroup() {
      const uuid = await showGroupEditDialog(services, groups);
      if (uuid !== null && !page.isGone) choose({ groupUuid: uuid })();
    },
    async onManageGroups() {
      const chosen = await showGroupManagerSheet(services, groups, {
        title: '管理分组',
        highlighted: groupUuid,
        counts: countsByGroup(groups, trackers.revision, () => trackers.categories),
      });
      // Checked after the wait, as the page may have been left meanwhile. Without a chosen group
      // the filter and batch mode stay as they are, and only the drawer closes.
      if (page.isGone) return;
      if (chosen) choose({ groupUuid: chosen.uuid })();
      else onChosen?.();
    },
    onReorderGroups: (from, gap) => reorderGroups(services, groups, from, gap),
    batchLabel: '批量整理追踪',
    // Begins with an empty selection, then closes the drawer so that the list can be pressed.
    onBatchOrganise() {
      page.enterBatchMode();
      onChosen?.();
    },
    onEditTag: tag => void editTrackerTag(services, tag),
    onManageTags: () => void openTrackerTagSheet(services),
  };
}
