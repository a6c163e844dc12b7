import { deviceKey } from '../../app_state/device_services.ts';
import { noEffects } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { DayChanges } from '../../storage/day_changes.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { TodoManager } from './todo_manager.ts';

/** Todos that are only proposed. None is stored or sent, and their tags do not count as used. */
export class DetachedTodos extends TodoManager {
  constructor(services: Services, todos: readonly TodoItem[]) {
    const { clock } = services.get(deviceKey);
    const tags = services.get(todoTagManagerKey);
    // Tags can be looked up as usual, but marking tags or lists as used has no effect, so a mere
    // proposal does not change what counts as used.
    super({
      storage: null,
      tags: { tags: tags.tags, findTag: id => tags.findTag(id), markTagsUsed: async () => {} },
      lists: { markListsUsed: async () => {} },
      trackers: null,
      settings: services.get(appSettingsKey),
      series: {
        expander: services.get(recurrenceExpanderKey),
        statutoryDays: services.get(statutoryDayTableKey),
      },
      otherChanges: [],
      days: new DayChanges(clock),
      clock,
      effects: noEffects,
      usage: noUsageEvents,
    });
    for (const todo of todos) this.updateIndex(todo.id, todo);
  }
}
