import { describeTagSelection } from '../../ui_common/tags/describe_tag_selection.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import type { TodoFilter } from './todo_filter.ts';

interface FilterNames {
  readonly accounts: Pick<TodoAccountStore, 'findTodoList'>;
  readonly tags: Pick<TodoTagManager, 'findTag'>;
}

const titles: Readonly<Record<string, string>> = {
  today: '今天',
  plan: '计划',
  star: '星标',
  all: '全部',
  completed: '已完成',
  inbox: '收集箱',
};

export function todoFilterTitle({ quickFilterId }: Pick<TodoFilter, 'quickFilterId'>): string {
  return titles[quickFilterId] ?? '待办';
}

/** Whether the filter says more than its title, so that there is something to clear. */
export function isTodoFilterRefined({ listId, tagIds }: TodoFilter, searchKeyword: string): boolean {
  return searchKeyword !== '' || listId !== null || tagIds.length > 0;
}

/** Describes the filter in one line: 今天 · 清单:工作 · 标签:商务 且 财务 · 同时包含. */
export function describeTodoFilter(filter: TodoFilter, searchKeyword: string, names: FilterNames): string {
  const { listId, tagIds, matchMode } = filter;
  const list = listId && names.accounts.findTodoList(listId);
  return [
    todoFilterTitle(filter),
    ...(list ? [`清单:${list.name}`] : []),
    ...(tagIds.length > 0 ? [`标签:${todoFilterTagText(filter, names)}`] : []),
    ...(tagIds.length > 1 ? [matchMode === 'all' ? '同时包含' : '包含任一'] : []),
    ...(searchKeyword === '' ? [] : [`关键字:"${searchKeyword}"`]),
  ].join(' · ');
}

/** Names the chosen tags, such as 商务 且 财务; of many, the first two. */
export function todoFilterTagText(
  { tagIds, matchMode }: Pick<TodoFilter, 'tagIds' | 'matchMode'>,
  { tags }: Pick<FilterNames, 'tags'>,
): string {
  return describeTagSelection(
    matchMode,
    tagIds.map(id => tags.findTag(id)?.name ?? '未知标签'),
  );
}
