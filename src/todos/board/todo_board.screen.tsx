import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { QuadrantView } from '../quadrants/quadrant_view.tsx';
import { BoardArrangement } from './board_arrangement.ts';
import { TodoBoard } from './todo_board.tsx';

const long = '把去年的发票按月份整理好并扫描成一份文件，再核对每一笔报销是否已经到账，最后把缺的几张补给财务';
const todos = Array.from({ length: 24 }, (_, place) => {
  return new TodoItem({
    id: `sample-${place}`,
    title: place % 7 === 1 ? long : `待办 ${place + 1}`,
    listId: ['inbox', 'work', 'personal'][place % 3],
    start: place % 2 === 0 ? DateTime.wall(2027, 1, 1 + place, 9) : null,
    priority: (['high', 'high', 'medium', 'low'] as const)[place % 4],
    isCompleted: place > 20,
  });
});

function viewProps(shown: readonly TodoItem[]): Omit<TodoViewProps, 'view'> {
  return {
    todos: shown,
    query: '',
    isManualOrder: false,
    unfolded: new Map(),
    arrangement: new BoardArrangement(),
    selectedIds: null,
    onSelect: () => {},
    onMoved: () => {},
    newId: null,
  };
}

/**
 * Made here and not inside the views, so that a BoardArrangement outlives a single render. The
 * filled board and the quadrants share one; the empty board has its own.
 */
const [filled, empty] = [viewProps(todos), viewProps([])];
const frame = { height: '100dvh', background: 'var(--cv-background)' };

export const screen: RegisteredScreen = {
  title: '看板与四象限',
  views: {
    看板: () => (
      <main style={frame}>
        <TodoBoard view="board" {...filled} />
      </main>
    ),
    四象限: () => (
      <main style={frame}>
        <QuadrantView view="quadrant" {...filled} />
      </main>
    ),
    空看板: () => (
      <main style={frame}>
        <TodoBoard view="board" {...empty} />
      </main>
    ),
  },
};
