/*
 * Renders one navigation object as a side panel: plain rows for the views, a sortable list for the
 * groups, then the tags and whatever children the caller adds. The panel keeps no state; what it
 * shows comes from that object, and a press ends in one of its callbacks. One menu button serves
 * the top of the panel and, in a drawer, the heading of the groups as well. Its menu resolves to a
 * function, which the button then calls.
 */
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import FolderCopyOutlined from '@mui/icons-material/FolderCopyOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import { memo, type ReactNode } from 'react';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PanelList, SortablePanelList } from '../../ui_common/side_panel/panel_list.tsx';
import { PanelRow } from '../../ui_common/side_panel/panel_row.tsx';
import { PanelAddButton, PanelSection } from '../../ui_common/side_panel/panel_section.tsx';
import { PanelTags } from '../../ui_common/side_panel/panel_tags.tsx';
import { SidePanel } from '../../ui_common/side_panel/side_panel.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { GroupNavigation } from './group_navigation.ts';

interface GroupNavigationPanelProps {
  readonly navigation: GroupNavigation;
  /** Whether the panel lies in the drawer of phones. */
  readonly isDrawer?: boolean;
  /** Further controls below the tags. */
  readonly children?: ReactNode;
}

/** Shows views, groups and tags, to narrow a list to one of them. */
export const GroupNavigationPanel = memo(function GroupNavigationPanel({
  navigation,
  isDrawer = false,
  children,
}: GroupNavigationPanelProps) {
  const { title, views, groups, tags, onNewGroup, onReorderGroups, onManageTags } = navigation;
  // The first group is taken to be the default one, so navigation.groups has to begin with it.
  // From [default, A, B] the sortable list gets default as first and [A, B] as items; an empty
  // array leaves first undefined and items empty.
  const [defaultGroup, ...otherGroups] = groups;
  return (
    <SidePanel
      label={`${title}导航`}
      title={title}
      actions={<MoreButton navigation={navigation} tooltip={`${title}更多操作`} />}
      isInSheet={isDrawer}
    >
      <PanelList>
        {views.map(item => (
          <PanelRow key={item.key} item={item} />
        ))}
      </PanelList>
      <PanelSection
        title="分组"
        actions={
          <>
            <PanelAddButton label="新建分组" onClick={onNewGroup} />
            {isDrawer && <MoreButton navigation={navigation} tooltip="分组更多操作" />}
          </>
        }
      >
        <SortablePanelList first={defaultGroup} items={otherGroups} onReorder={onReorderGroups} />
      </PanelSection>
      <PanelTags
        tags={tags}
        onPress={({ key }) => tags.find(tag => tag.key === key)?.onChoose()}
        onEdit={({ label }) => navigation.onEditTag(label)}
        multiple={navigation.multipleTags}
        add={onManageTags && { label: '新建、管理标签', run: onManageTags }}
        most={8}
        emptyText="当前范围暂无标签"
      />
      {children}
    </SidePanel>
  );
});

interface MoreButtonProps {
  readonly navigation: GroupNavigation;
  readonly tooltip: string;
}

function MoreButton({ navigation, tooltip }: MoreButtonProps) {
  const { batchLabel, onManageGroups, onBatchOrganise } = navigation;
  const presenter = useService(presenterKey);
  // Each value is the action itself, so the chosen entry needs no lookup to find what it does.
  const entries = [
    { value: onManageGroups, label: '管理分组', icon: FolderCopyOutlined },
    { value: onBatchOrganise, label: batchLabel, icon: ChecklistRounded },
  ];
  return (
    <CvAppBarActionButton
      icon={<MoreHorizRounded />}
      tooltip={tooltip}
      density="compact"
      aria-haspopup="menu"
      onClick={async event => {
        // currentTarget is read before the handler first waits. React clears it once the handler
        // has returned, so reading it after the await would give null.
        const run = await presenter.showAnchoredMenu([{ entries }], event.currentTarget);
        // Nothing runs when the menu yields no choice.
        run?.();
      }}
    />
  );
}
