import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { type Listenable, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import { decodeTodoFilter, encodeTodoFilter } from './filter_text.ts';
import { TodoFilter } from './todo_filter.ts';

/**
 * The filter that page, side panel and board share. It outlasts the app, and loses lists and tags that are deleted: an
 * empty page would not say why.
 */
export class CurrentTodoFilter implements Listenable {
  private readonly current: ValueNotifier<TodoFilter>;

  constructor(
    private readonly settings: AppSettings,
    private readonly accounts: TodoAccountStore,
    private readonly tags: TodoTagManager,
  ) {
    const matchMode = settings.todoTagMatchAll ? 'all' : 'any';
    // The match mode has its own setting and is placed after the decoded text, so it wins over any
    // mode found there.
    this.current = new ValueNotifier(new TodoFilter({ ...decodeTodoFilter(settings.todoView), matchMode }));
    accounts.revision.listen(() => this.dropDeleted());
    tags.revision.listen(() => this.dropDeleted());
  }

  get value(): TodoFilter {
    return this.current.value;
  }

  listen(listener: () => void): Cancel {
    return this.current.listen(listener);
  }

  change(change: (filter: TodoFilter) => TodoFilter): void {
    const filter = change(this.value);
    // An equal filter ends here, so nothing is stored or announced. This also keeps store
    // revisions that remove nothing from the filter silent.
    if (filter.sameAs(this.value)) return;
    this.settings.change({
      todoView: encodeTodoFilter(filter),
      todoTagMatchAll: filter.matchMode === 'all',
    });
    this.current.value = filter;
  }

  private dropDeleted(): void {
    const { accounts, tags } = this;
    this.change(filter => {
      const { listId, tagIds } = filter;
      // Before the store has loaded, a missing list proves nothing; without this check a restored
      // choice could be lost at startup. Tags are guarded alike below.
      const isListGone = accounts.isLoaded && listId !== null && !accounts.findTodoList(listId);
      return filter.copyWith({
        ...(isListGone && { listId: null }),
        ...(tags.isLoaded && { tagIds: tagIds.filter(id => tags.findTag(id)) }),
      });
    });
  }
}

export const currentTodoFilterKey = new ServiceKey<CurrentTodoFilter>('currentTodoFilter');
