import type { Services } from '../../app_state/services.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoList } from '../../todos/store/todo_list.ts';
import { TodoTag } from '../../todos/store/todo_tag.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';

/** Ids of the lists for the examples. The first two exist without them. */
export const demoTodoLists = {
  work: 'work',
  personal: 'personal',
  reading: 'demo_list_reading',
  fitness: 'demo_list_fitness',
  finance: 'demo_list_finance',
  family: 'demo_list_family',
};
/**
 * Ids of the tags for the examples. The two that begin with default are not among those stored
 * below.
 */
export const demoTodoTags = {
  family: 'default_tag_family',
  personal: 'default_tag_personal',
  business: 'demo_tag_business',
  parenting: 'demo_tag_parenting',
  learning: 'demo_tag_learning',
  reading: 'demo_tag_reading',
  running: 'demo_tag_running',
  finance: 'demo_tag_finance',
};

const lists = [
  { id: demoTodoLists.reading, name: '阅读清单', color: 0xff8e24aa },
  { id: demoTodoLists.fitness, name: '健身计划', color: 0xff00897b },
  { id: demoTodoLists.finance, name: '财务事务', color: 0xff43a047 },
  { id: demoTodoLists.family, name: '家庭安排', color: 0xfffb8c00 },
];
const tags = [
  { id: demoTodoTags.business, name: '商务', color: 0xff1e88e5 },
  { id: demoTodoTags.parenting, name: '亲子', color: 0xfff4511e },
  { id: demoTodoTags.learning, name: '学习', color: 0xff5e35b1 },
  { id: demoTodoTags.reading, name: '阅读', color: 0xff6d4c41 },
  { id: demoTodoTags.running, name: '跑步', color: 0xff00897b },
  { id: demoTodoTags.finance, name: '财务', color: 0xff2e7d32 },
];
/** The place of the first list, behind those that everybody has. */
const firstSortOrder = 10;

/** Stores lists and tags. Those that are there already stay as they are. */
export async function seedDemoTodoListsAndTags(services: Services, { now }: DemoSeedClock): Promise<void> {
  // The place in the array sets the order, so the lists get 10 to 13 and the tags 10 to 15.
  const placed = (place: number) => ({ sortOrder: firstSortOrder + place, createdAt: now, updatedAt: now });
  // Keeps the examples on this device: none of them may be queued for sending.
  const unsent = { sync: false, touch: false };
  for (const [place, list] of lists.entries()) {
    await services.get(todoAccountStoreKey).addList(new TodoList({ ...list, ...placed(place) }), unsent);
  }
  for (const [place, tag] of tags.entries()) {
    await services.get(todoTagManagerKey).addTag(new TodoTag({ ...tag, ...placed(place) }), unsent);
  }
}
