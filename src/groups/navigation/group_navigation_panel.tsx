import AddRounded from '@mui/icons-material/AddRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import FolderCopyOutlined from '@mui/icons-material/FolderCopyOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import { memo, type ReactNode, useRef, useState } from 'react';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { TitledTooltip } from '../../ui_common/rows/titled_tooltip.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { TagChipGrid } from '../../ui_common/tags/tag_chip_grid.tsx';
import type { GroupNavigation } from './group_navigation.ts';
import styles from './group_navigation_panel.module.css';
import { NavigationRow } from './navigation_row.tsx';
import { useGroupsByHand } from './use_groups_by_hand.tsx';

interface GroupNavigationPanelProps {
  readonly navigation: GroupNavigation;
  /** In the drawer of phones, which has a title of its own. */
  readonly isDrawer?: boolean;
  /** What else can be done from here. */
  readonly children?: ReactNode;
}

/** Views, groups and tags to narrow a list to. */
export const GroupNavigationPanel = memo(function GroupNavigationPanel({
  navigation,
  isDrawer = false,
  children,
}: GroupNavigationPanelProps) {
  const { title, views, groups, onNewGroup } = navigation;
  const panel = useRef<HTMLElement>(null);
  const groupList = useRef<HTMLUListElement>(null);
  useGroupsByHand(panel, groupList, navigation);
  return (
    <nav
      ref={panel}
      className={isDrawer ? `${styles.panel} ${styles.drawer}` : styles.panel}
      aria-label={`${title}导航`}
    >
      {!isDrawer && (
        <header className={styles.header}>
          <h2>{title}</h2>
          <MoreButton navigation={navigation} tooltip={`${title}更多操作`} />
        </header>
      )}
      <ul className={styles.rows}>
        {views.map(item => (
          <NavigationRow key={item.key} item={item} />
        ))}
      </ul>
      <Section
        title="分组"
        actions={
          <>
            <CvAppBarActionButton
              icon={<AddRounded />}
              tooltip="新建分组"
              density="compact"
              onClick={onNewGroup}
            />
            {isDrawer && <MoreButton navigation={navigation} tooltip="分组更多操作" />}
          </>
        }
      >
        <ul ref={groupList} className={styles.rows}>
          {groups.map(item => (
            <NavigationRow key={item.key} item={item} />
          ))}
        </ul>
      </Section>
      <Section title="标签" actions={<TagActions navigation={navigation} />}>
        <Tags navigation={navigation} />
      </Section>
      {children}
    </nav>
  );
});

interface MoreButtonProps {
  readonly navigation: GroupNavigation;
  readonly tooltip: string;
}

function MoreButton({ navigation, tooltip }: MoreButtonProps) {
  const { batchLabel, onManageGroups, onBatchOrganise } = navigation;
  const presenter = useService(presenterKey);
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
        const run = await presenter.showAnchoredMenu([{ entries }], event.currentTarget);
        run?.();
      }}
    />
  );
}

interface SectionProps {
  readonly title: string;
  readonly actions: ReactNode;
  readonly children: ReactNode;
}

function Section({ title, actions, children }: SectionProps) {
  const [isOpen, setOpen] = useState(true);
  return (
    <section className={styles.section} aria-label={title}>
      <div className={styles.head}>
        <button type="button" className={styles.fold} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <ExpandMoreRounded className={styles.chevron} />
          {title}
        </button>
        {actions}
      </div>
      <div hidden={!isOpen}>{children}</div>
    </section>
  );
}

function TagActions({ navigation: { multipleTags, onManageTags } }: Pick<MoreButtonProps, 'navigation'>) {
  return (
    <>
      {multipleTags && (
        <TitledTooltip message={multipleTags.isOn ? '退出多选，保留第一个已选标签' : '多选标签'}>
          <span>
            <PillChip label="多选" selected={multipleTags.isOn} onClick={multipleTags.toggle} compact />
          </span>
        </TitledTooltip>
      )}
      {onManageTags && (
        <CvAppBarActionButton
          icon={<AddRounded />}
          tooltip="新建、管理标签"
          density="compact"
          onClick={onManageTags}
        />
      )}
    </>
  );
}

/** More than these are shown on demand. */
const mostTags = 8;

function Tags({ navigation: { tags, onEditTag } }: Pick<MoreButtonProps, 'navigation'>) {
  const [showsAll, setShowsAll] = useState(false);
  if (tags.length === 0) return <p className={styles.noTags}>当前范围暂无标签</p>;
  return (
    <div className={styles.tags}>
      <TagChipGrid
        items={showsAll ? tags : tags.slice(0, mostTags)}
        tileWidth={54}
        showCounts
        useTagColors
        onPress={({ key }) => tags.find(tag => tag.key === key)?.onChoose()}
        onEdit={({ label }) => onEditTag(label)}
      />
      {tags.length > mostTags && (
        <button type="button" className={styles.allTags} onClick={() => setShowsAll(!showsAll)}>
          {showsAll ? '收起标签' : '显示全部标签'}
        </button>
      )}
    </div>
  );
}
