import { FolderDatabases } from '../../host/device/folder_databases.ts';
import type { Writer } from '../../host/testing/kill_while_writing.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { seriesContext } from '../../src/events/series/fixtures/series.ts';
import { changeTodoOccurrence } from '../../src/events/series/todo_series.ts';
import { openTodoStore } from './open_stores.ts';

export const importedTodos = 700;
const start = DateTime.wall(2025, 6, 2, 10);

/**
 * Writes todos. Each round imports some, moves them all, and ticks a series: a day, then a later one that splits it.
 */
export const write: Writer = async (folder, confirm) => {
  const databases = new FolderDatabases(folder);
  const todos = await openTodoStore({ databases, clock: new SystemClock() });
  for (let round = todos.todos.length; ; round++) {
    const id = `series ${round}`;
    const recurrence = new RecurrenceRule({ frequency: 'daily', count: 10 });
    const imported = Array.from({ length: importedTodos }, () => new TodoItem({ title: `${round}` }));
    await todos.change(edit => {
      for (const todo of imported) edit.addTodo(todo);
      edit.addTodo(new TodoItem({ id, title: `${round}`, start, recurrence }));
    });
    confirm(`imported ${round}`);

    await todos.change(edit => {
      for (const todo of imported) edit.updateTodo(todo.id, stored => stored.copyWith({ listId: 'moved' }));
    });
    confirm(`moved ${round}`);

    const tick = (day: number) => ({ trackerRecords: [{ todo_occurrence_key: `${round} day ${day}` }] });
    // The tracker record goes in the same call as the tick, so the two belong to one update.
    await todos.updateTodo(id, todo => todo.copyWith({ repeatOffsetDate: start }), tick(1));
    confirm(`ticked ${round}`);

    await todos.change(edit => {
      const series = edit.getTodo(id);
      if (!series) throw new Error(id);
      // Three days after 2 June is 5 June, the fourth day of the series, hence tick(4) below.
      const date = start.addDays(3);
      const change = { series, date, scope: 'future' as const };
      const writes = changeTodoOccurrence(seriesContext, {
        ...change,
        edit: todo => todo.copyWith({ repeatOffsetDate: date }),
      });
      // The split and its tracker record are put into one change, like the tick above.
      edit.apply(writes, tick(4));
    });
    confirm(`split ${round}`);
  }
};
