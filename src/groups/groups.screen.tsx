/*
 * Shows the group navigation and its menus, dialogs and sheets with sample groups in a real
 * EntityGroupStore over a stub database. Sample builds that store, waits until its revision has
 * moved, then hands a GroupNavigation and the store to its children, which is a render function.
 * The views at the end either lay that navigation out or, through Opened, press a button on
 * mounting so that a menu or dialog is open without any input. The key of the chosen item lives in
 * the state of Sample, not in the store.
 */
import NotesRounded from '@mui/icons-material/NotesRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import { type ReactNode, useCallback, useContext, useState } from 'react';
import { noEffects } from '../app_state/effects.ts';
import type { Services } from '../app_state/services.ts';
import { noUsageEvents } from '../app_state/usage_events.ts';
import { ChangeNotifier } from '../base/change/change_notifier.ts';
import type { Database } from '../platform/sqlite.ts';
import { UnreadData } from '../platform/unread_data.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import type { RegisteredScreen } from '../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../ui_common/state/services_context.tsx';
import { useNotifier } from '../ui_common/state/use_notifier.tsx';
import { groupMenuAt } from './manage/group_menu.tsx';
import { pickGroup } from './manage/pick_group.tsx';
import { reorderGroups } from './manage/reorder_groups.ts';
import { showGroupEditDialog } from './manage/show_group_edit_dialog.tsx';
import { showGroupManagerSheet } from './manage/show_group_manager_sheet.tsx';
import { groupItems } from './navigation/group_items.tsx';
import type { GroupNavigation } from './navigation/group_navigation.ts';
import { GroupNavigationPanel } from './navigation/group_navigation_panel.tsx';
import { GroupNavigationSplit } from './navigation/group_navigation_split.tsx';
import { showGroupFilterSheet } from './navigation/show_group_filter_sheet.tsx';
import { EntityGroupStore } from './store/entity_group_store.ts';
import { NoteGroupEntity } from './store/group_entity.ts';

/**
 * The uuid doubles as the sort order, so it has to be numeric: '3' gives a sort_order of 3.
 */
const group = (uuid: string, name: string, color: number, parentUuid = '') =>
  new NoteGroupEntity({
    data: { entity_type: 'group', uuid, name, color, parent_uuid: parentUuid, sort_order: Number(uuid) },
  });
/**
 * Groups 1, 2 and 3 form a chain three levels deep, while 4 and 5 have no parent, so that nested
 * and flat rows appear together. The views below refer to '3' and '4' by uuid, so those two must
 * stay.
 */
const samples = [
  group('1', '工作', 0xff2196f3),
  group('2', '周报与每个季度的总结、计划和复盘', 0xff4caf50, '1'),
  group('3', '第三季度', 0xffff9800, '2'),
  group('4', '旅行计划', 0xffe91e63),
  group('5', '家里要修要买的东西', 0xffffeb3b),
];
const tagNames = ['健康', '读书', '会议纪要', '菜谱', '孩子', '装修', '财务', '灵感', '证件', '礼物'];
/**
 * The place times 12 gives group 1 the count 0 and group 3 the count 24. The key '' is the default
 * group.
 */
const counts = new Map([...samples.map(({ uuid }, place) => [uuid, place * 12] as const), ['', 1204]]);

/**
 * The stub answers any query with all the given groups, and accepts writes without keeping them,
 * so what a change shows comes from the store's own memory.
 */
function storeOf(groups: readonly NoteGroupEntity[]): EntityGroupStore {
  const result = { rows: [], changedRows: 0, newRowId: 0 };
  const database: Database = {
    query: async () => groups.map(sample => sample.toRow()),
    execute: async () => result,
    batch: async () => [],
    // Runs the work on the same stub. Nothing is rolled back when the work fails; the rejection
    // just reaches the caller.
    transaction: work => work(database),
    close: async () => {},
  };
  const repairs = { value: [], listen: () => () => {} };
  const store = new EntityGroupStore(
    { entityType: 'noteGroup', fileName: 'sample.db', label: '便签', title: '便签分组', feature: 'note' },
    {
      databases: {
        repairs,
        unread: new UnreadData(),
        open: async () => database,
        openWhenUsed: () => database,
        remove: async () => {},
        exists: async () => true,
        vacuum: async () => {},
      },
      effects: noEffects,
      usage: noUsageEvents,
    },
  );
  // Not awaited, because the store has to be returned at once as initial state. Sample learns from
  // the revision that the groups are there.
  void store.load();
  return store;
}

interface SampleProps {
  readonly isEmpty?: boolean;
  readonly children: (navigation: GroupNavigation, groups: EntityGroupStore) => ReactNode;
}

function Sample({ isEmpty = false, children }: SampleProps) {
  const services = useContext(ServicesContext);
  // The function form builds the store once per mount. Calling storeOf directly would make and
  // load another store at each render. A later change of `isEmpty` does not replace the store.
  const [groups] = useState(() => storeOf(isEmpty ? [] : samples));
  const [chosen, setChosen] = useState('view:all');
  // Until the first revision nothing is drawn. Opened depends on this: its button mounts, and so
  // presses itself, only after that.
  const isLoaded = useNotifier(groups.revision) > 0;
  if (!isLoaded) return null;
  const itemOf = (key: string, label: string, count: number) => ({
    ...{ key, label, count, selected: key === chosen, onChoose: () => setChosen(key) },
  });
  return children(
    {
      title: '便签',
      views: [
        { ...itemOf('view:all', '全部便签', 1280), icon: NotesRounded },
        { ...itemOf('view:starred', '星标', 3), icon: StarBorderRounded },
      ],
      groups: groupItems({
        services,
        groups,
        counts: isEmpty ? new Map() : counts,
        chosen: chosen.startsWith('group:') ? chosen.slice(6) : null,
        // The prefix has to match the six characters cut off for `chosen` above: 'group:3' gives
        // '3', and the default group's 'group:' gives '', which differs from the null of a view or
        // tag.
        onChoose: uuid => setChosen(`group:${uuid}`),
      }),
      tags: isEmpty ? [] : tagNames.map((tag, place) => itemOf(`tag:${tag}`, tag, place)),
      onNewGroup: () => void showGroupEditDialog(services, groups),
      onManageGroups: () => void manage(services, groups),
      onReorderGroups: (from, gap) => reorderGroups(services, groups, from, gap),
      batchLabel: '批量整理便签',
      onBatchOrganise() {},
      onEditTag: tag => services.get(toastCenterKey).showToast(`编辑标签「${tag}」`),
      onManageTags() {},
    },
    groups,
  );
}

/**
 * Fits the `open` of Opened, whose further arguments it ignores. Group 4 is marked; in the empty
 * sample no row matches it, so none is.
 */
function manage(services: Services, groups: EntityGroupStore) {
  return showGroupManagerSheet(services, groups, {
    title: '管理分组',
    highlighted: '4',
    counts: { source: new ChangeNotifier(), total: () => 1280, ofGroup: uuid => counts.get(uuid) ?? 0 },
  });
}

interface OpenedProps {
  readonly isEmpty?: boolean;
  /**
   * The result is dropped, so a promise, a value or undefined will do.
   */
  readonly open: (
    services: Services,
    groups: EntityGroupStore,
    button: HTMLElement,
    navigation: GroupNavigation,
  ) => unknown;
}

/** A button whose menu or dialog is open from the start. */
function Opened({ open, isEmpty = false }: OpenedProps) {
  const services = useContext(ServicesContext);
  // The empty dependency list keeps this ref the same function across renders. React would call a
  // new one again after each render, and every call would press the button and open another menu.
  // On unmounting it gets null, hence the `?.`.
  const press = useCallback((button: HTMLButtonElement | null) => button?.click(), []);
  return (
    <Sample isEmpty={isEmpty}>
      {(navigation, groups) => (
        <main style={{ padding: 24 }}>
          <button
            ref={press}
            type="button"
            onClick={event => open(services, groups, event.currentTarget, navigation)}
          >
            打开
          </button>
        </main>
      )}
    </Sample>
  );
}

/**
 * The text repeats what the split decided, so the outcome can be read at any window width.
 */
const besideList = (navigation: GroupNavigation) => (
  <main style={{ height: '100dvh', background: 'var(--cv-panel-page)' }}>
    <GroupNavigationSplit
      navigation={navigation}
      widthKey="sample_navigation_width"
      listPaneWidth={320}
      navigationAllowed
    >
      {isVisible => <p style={{ padding: 24 }}>{isVisible ? '导航在旁边' : '这里放不下导航'}</p>}
    </GroupNavigationSplit>
  </main>
);
const inDrawer = (navigation: GroupNavigation) => (
  <main style={{ width: 320, padding: '0 20px', background: 'var(--cv-surface)' }}>
    <GroupNavigationPanel navigation={navigation} isDrawer />
  </main>
);

export const screen: RegisteredScreen = {
  title: '分组',
  views: {
    列表旁: () => <Sample>{besideList}</Sample>,
    抽屉: () => <Sample>{inDrawer}</Sample>,
    没有分组: () => <Sample isEmpty>{inDrawer}</Sample>,
    筛选菜单: () => (
      <Opened
        open={(services, _, button, navigation) => showGroupFilterSheet(services, navigation, button)}
      />
    ),
    管理分组: () => <Opened open={manage} />,
    管理空分组: () => <Opened isEmpty open={manage} />,
    // Group 3 lies under 2 and 1, so the entry marked as current is a nested one.
    选择分组: () => <Opened open={(services, groups, button) => pickGroup(services, groups, '3', button)} />,
    编辑默认分组: () => (
      <Opened open={(services, groups) => showGroupEditDialog(services, groups, { isDefault: true })} />
    ),
    分组菜单: () => (
      <Opened
        open={(services, groups, button) => {
          // Without groups `first` is undefined and no menu opens.
          const [first] = groups.groups;
          return first && groupMenuAt(services, groups, first, button);
        }}
      />
    ),
  },
};
