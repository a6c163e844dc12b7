import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import AddRounded from '@mui/icons-material/AddRounded';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import { type ReactNode, useContext, useState } from 'react';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { ColorSwatchDot } from '../../ui_common/colors/color_swatch_dot.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { TitledTooltip } from '../../ui_common/rows/titled_tooltip.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useDragToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { TagChipGrid } from '../../ui_common/tags/tag_chip_grid.tsx';
import { todoFilterTitle } from '../filter/describe_todo_filter.ts';
import type { TagMatchMode } from '../filter/todo_filter.ts';
import { defaultTodoAccountId, inboxListId, type TodoList } from '../store/todo_list.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { showTagEditor } from '../tags/show_tag_editor.tsx';
import { deleteTodoListWithTodos } from './delete_todo_list.tsx';
import { showTodoListEditor } from './show_todo_list_editor.tsx';
import styles from './todo_sidebar.module.css';
import { quickFilterIds, type TodoSidebarInput, TodoSidebarState } from './todo_sidebar.ts';

const quickIcons = {
  today: WbSunnyOutlined,
  plan: AccessTimeRounded,
  star: StarBorderRounded,
  all: InboxOutlined,
  completed: CheckCircleOutlineRounded,
};

const matchModes: readonly { readonly value: TagMatchMode; readonly label: string }[] = [
  { value: 'any', label: '任一' },
  { value: 'all', label: '全部' },
];

interface TodoSidebarProps {
  readonly query: string;
  readonly onChosen?: () => void;
  /** What else can be done from here. */
  readonly actions?: readonly SidebarAction[];
}

interface SidebarAction {
  readonly label: string;
  readonly icon: typeof AddRounded;
  readonly value: () => unknown;
}

/** Which todos the page shows: of which time, in which list, with which tags. */
export function TodoSidebar({ query, onChosen, actions = [] }: TodoSidebarProps) {
  const services = useContext(ServicesContext);
  const input: TodoSidebarInput = { services, query, onChosen };
  const sidebar = useViewState(TodoSidebarState, input);
  const { filter, counts } = sidebar;
  return (
    <nav className={styles.sidebar} aria-label="待办筛选">
      <ul className={styles.rows}>
        {quickFilterIds.map(id => {
          const Icon = quickIcons[id];
          return (
            <li key={id} className={styles.row}>
              <button
                type="button"
                className={styles.entry}
                aria-current={filter.quickFilterId === id}
                onClick={() => sidebar.choose('quick', id)}
              >
                <Icon className={styles.icon} />
                <span className={styles.name}>{todoFilterTitle({ quickFilterId: id })}</span>
                <span className={styles.count}>{counts.quick.get(id) || ''}</span>
              </button>
            </li>
          );
        })}
      </ul>
      <Section
        title="清单"
        action={
          <CvAppBarActionButton
            icon={<AddRounded />}
            tooltip="新建清单"
            density="dense"
            iconSize={18}
            onClick={() => showTodoListEditor(services, defaultTodoAccountId)}
          />
        }
      >
        <Lists sidebar={sidebar} />
      </Section>
      <Section title="标签" action={<TagActions sidebar={sidebar} />}>
        {sidebar.isMultiple && (
          <TitledTooltip message="任一：包含所选任一标签；全部：同时包含所有所选标签。其他筛选条件仍需同时满足。">
            <div className={styles.rule}>
              <span>规则:</span>
              <SegmentedButtonGroup
                label="规则"
                value={filter.matchMode}
                options={matchModes}
                onChange={mode => sidebar.setMatchMode(mode)}
                height={26}
                fontSize={12}
              />
            </div>
          </TitledTooltip>
        )}
        <TagChipGrid
          items={sidebar.tags}
          tileWidth={54}
          showCounts
          useTagColors
          onPress={({ key }) => sidebar.choose('tag', key)}
          onEdit={({ key }) => showTagEditor(services, services.get(todoTagManagerKey).findTag(key))}
        />
      </Section>
      {actions.length > 0 && (
        <ul className={`${styles.rows} ${styles.section}`}>
          {actions.map(({ label, icon: Icon, value: run }) => (
            <li key={label} className={styles.row}>
              <button
                type="button"
                className={styles.entry}
                onClick={() => {
                  onChosen?.();
                  void run();
                }}
              >
                <Icon className={styles.icon} />
                {label}
              </button>
            </li>
          ))}
        </ul>
      )}
    </nav>
  );
}

interface SectionProps {
  readonly title: string;
  readonly action: ReactNode;
  readonly children: ReactNode;
}

function Section({ title, action, children }: SectionProps) {
  const [isOpen, setOpen] = useState(true);
  return (
    <section className={styles.section} aria-label={title}>
      <div className={styles.head}>
        <button type="button" className={styles.fold} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <ExpandMoreRounded className={styles.chevron} />
          {title}
        </button>
        {action}
      </div>
      {isOpen && children}
    </section>
  );
}

interface SidebarPartProps {
  readonly sidebar: TodoSidebarState;
}

function TagActions({ sidebar }: SidebarPartProps) {
  const services = useContext(ServicesContext);
  const { isMultiple } = sidebar;
  return (
    <>
      <TitledTooltip message={isMultiple ? '退出多选，保留第一个已选标签' : '多选标签'}>
        <span>
          <PillChip label="多选" selected={isMultiple} onClick={() => sidebar.toggleMultiple()} compact />
        </span>
      </TitledTooltip>
      <CvAppBarActionButton
        icon={<AddRounded />}
        tooltip="新建标签"
        density="dense"
        iconSize={18}
        onClick={() => showTagEditor(services, null)}
      />
    </>
  );
}

function Lists({ sidebar }: SidebarPartProps) {
  const services = useContext(ServicesContext);
  const { filter, counts, lists } = sidebar;
  const drag = useDragToSort((from, to) => sidebar.moveList(from, to));

  async function openMenu(list: TodoList, anchor: Anchor): Promise<void> {
    const edit = { value: 'edit', label: '编辑', icon: EditOutlined };
    const remove = { value: 'delete', label: '删除', icon: DeleteOutlineRounded, destructive: true };
    const colors = () => <ListColors list={list} onChange={color => sidebar.setColor(list, color)} />;
    const chosen = await services
      .get(presenterKey)
      .showAnchoredMenu(
        [{ entries: list.id === inboxListId ? [edit] : [edit, remove] }, { entries: [], footer: colors }],
        anchor,
        { width: 220 },
      );
    if (chosen === 'edit') await showTodoListEditor(services, list.accountId, list);
    if (chosen === 'delete') await deleteTodoListWithTodos(services, list);
  }

  return (
    <ul className={styles.rows}>
      {lists.map(list => {
        const count = counts.lists.get(list.id) ?? 0;
        return (
          <li key={list.id} className={styles.row}>
            <button
              type="button"
              className={styles.entry}
              aria-current={filter.listId === list.id}
              onClick={() => sidebar.choose('list', list.id)}
            >
              <ColorSwatchDot color={list.color} />
              <span className={styles.listName}>{list.name}</span>
              {count > 0 && <span className={styles.count}>({count})</span>}
            </button>
            {lists.length > 1 && (
              <button type="button" className={styles.tool} aria-label={`拖动排序 ${list.name}`} {...drag}>
                <DragIndicatorRounded fontSize="inherit" />
              </button>
            )}
            <button
              type="button"
              className={styles.tool}
              aria-label={`更多操作 ${list.name}`}
              aria-haspopup="menu"
              onClick={event => openMenu(list, event.currentTarget)}
            >
              <MoreVertRounded fontSize="inherit" />
            </button>
          </li>
        );
      })}
    </ul>
  );
}

interface ListColorsProps {
  readonly list: TodoList;
  readonly onChange: (color: Color) => void;
}

/** An open menu is not drawn again with the page. */
function ListColors({ list, onChange }: ListColorsProps) {
  const [color, setColor] = useState(list.color);
  return (
    <ColorPaletteRow
      value={color}
      onChange={chosen => {
        setColor(chosen);
        onChange(chosen);
      }}
    />
  );
}
