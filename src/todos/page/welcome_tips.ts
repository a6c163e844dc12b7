import { deviceKey } from '../../app_state/device_services.ts';
import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { isTipId } from '../changes/todo_edit.ts';
import { type TodoManager, todoManagerKey } from '../changes/todo_manager.ts';
import { inboxListId } from '../store/todo_list.ts';

interface Tip {
  readonly id: string;
  readonly title: string;
  readonly description: string;
  readonly priority: TodoPriority;
  /** Days from now until the tip is due. */
  readonly days?: number;
  readonly listId?: string;
}

const welcome: Tip = {
  id: 'tip_welcome',
  title: '👋 欢迎使用待办，试着完成这几条！',
  description: '每条引导对应一个核心操作，完成后自动消失，轻松上手。',
  priority: 'high',
  days: 1,
};

const tags: Tip = {
  id: 'tip_tags',
  title: '🏷️ 标签 + 清单，灵活分类你的任务',
  description: '可创建多个清单和标签，分项目、分场景管理不同待办',
  priority: 'low',
  listId: 'personal',
};

const complete = (press: string): Tip => ({
  id: 'tip_complete',
  title: `✅ ${press}左侧圆圈即可完成任务`,
  description: '完成后自动归入「已完成」分组，随时可查看',
  priority: 'medium',
  listId: inboxListId,
});

const phoneTips: readonly Tip[] = [
  welcome,
  {
    id: 'tip_swipe',
    title: '← 左滑完成或星标 · 右滑删除或移动 →',
    description: '试试左滑本条来快速完成，也支持全滑一键操作',
    priority: 'medium',
  },
  complete('点击'),
  {
    id: 'tip_priority',
    title: '📌 顶部切换分组方式，聚焦重要任务',
    description: '可按日期/优先级/清单分组；新建时可设置高、中、低优先级',
    priority: 'low',
    days: 3,
  },
  tags,
];

const desktopTips: readonly Tip[] = [
  welcome,
  complete('单击'),
  {
    id: 'tip_shortcut',
    title: '✏️ 底部输入栏，快速新建待办',
    description: '在底部输入框输入标题，按回车即可快速创建待办',
    priority: 'medium',
  },
  {
    id: 'tip_rightclick',
    title: '🖱️ 右键任意待办查看全部操作',
    description: '设置优先级、截止日、标签、移动清单等，全在右键菜单里',
    priority: 'low',
    days: 2,
  },
  tags,
];

/**
 * Gives whoever has no todos yet five that each teach something by being done, once and for all. To be called when the
 * todos are loaded.
 */
export async function seedWelcomeTips(services: Services, isOnPhone: boolean): Promise<void> {
  const todos = services.get(todoManagerKey);
  const settings = services.get(appSettingsKey);
  // Todos of another device may be on their way.
  const isEmpty = todos.todos.length === 0 && !services.get(cloudEngineKey).isPulling;
  if (!isEmpty || settings.welcomeTipsShown) return;
  settings.change({ welcomeTipsShown: true });
  const { now } = services.get(deviceKey).clock;
  const isStored = await storedOrTold(services, () =>
    todos.change(edit => {
      for (const { days, ...tip } of isOnPhone ? phoneTips : desktopTips) {
        const start = days === undefined ? null : now.addDays(days);
        edit.addTodo(new TodoItem({ ...tip, start }), { sync: false });
      }
      return true;
    }),
  );
  if (!isStored) settings.change({ welcomeTipsShown: false });
}

/** Removes the tips once todos of the user's own have arrived from the cloud. True when there were some. */
export async function removeTipTodosAfterPull(todos: TodoManager): Promise<boolean> {
  return todos.change(edit => {
    const tips = todos.todos.filter(({ id }) => isTipId(id));
    if (tips.length === todos.todos.length) return false;
    for (const { id } of tips) edit.deleteTodo(id, { sync: false });
    return tips.length > 0;
  });
}
