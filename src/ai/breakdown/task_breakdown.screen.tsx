import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleCard } from '../panel/sample_card.tsx';
import { breakdownContent } from './breakdown_card.ts';

const steps = [
  '列出今年的三个主要成果',
  '每个成果找一组数字：用户、收入、时间，拿不准的先问数据组，周三之前要到',
  '写出第一页',
  '请一位同事听一遍，记下他没有听懂的地方',
];
const todo = new TodoItem({
  title: '准备述职报告',
  checklist: steps.map(content => new TodoChecklistItem({ content })),
});

export const screen: RegisteredScreen = {
  title: '助手的任务分解',
  views: {
    步骤: () => <SampleCard card={() => breakdownContent(todo)} />,
    // With isDone the fields are read-only, the buttons for adding, removing and sorting are gone,
    // and the save button is disabled.
    已导入: () => <SampleCard card={() => ({ ...breakdownContent(todo), isDone: true })} />,
  },
};
