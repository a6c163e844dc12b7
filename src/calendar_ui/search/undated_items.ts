import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { priorityColor, type ViewEntry } from '../../events/range/view_entry.ts';
import { notePreviewText } from '../../notes/list/note_preview.ts';
import type { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { excerptText, foundText } from '../day/found_text.ts';

/** A todo or a note that is on no day, and so not among the items of the calendar. */
export interface UndatedSearchEntry {
  readonly entry: ViewEntry;
  /** Words for its kind, in the place where others have their time. */
  readonly kindLabel: string;
  /** When the item was last changed, in milliseconds. */
  readonly sortTime: number;
}

/** Finds todos and notes that are on no day, the newest first. */
export function searchUndatedItems(services: Services, query: string): readonly UndatedSearchEntry[] {
  const { showCompletedTodosInCalendar } = services.get(appSettingsKey);
  const matcher = new KeywordMatcher(query, { splitWords: true });
  const todos = services
    .get(todoManagerKey)
    .todos.filter(
      ({ start, isCompleted, title, description, location }) =>
        start === null &&
        (!isCompleted || showCompletedTodosInCalendar) &&
        matcher.matchesAny([title, description ?? '', location ?? '']),
    );
  const store = services.get(noteManagerKey);
  // Each word searches only the notes that the words before it have found, so a note must match
  // them all. For "古镇 酒店", 酒店 is looked for among the notes with 古镇. The query must come trimmed,
  // or the split yields an empty word.
  const notes = query
    .split(/\s+/)
    .reduce((found, word) => store.searchNotes(word, found), store.notes)
    .filter(({ date }) => date === null);
  // The search keeps only the first entries of this list, so the order also decides which ones are
  // shown.
  return [
    ...notes.map(note => noteResult(services, note, query)),
    ...todos.map(todo => todoResult(services, todo, query)),
  ].sort(compareUndatedEntries);
}

function compareUndatedEntries(a: UndatedSearchEntry, b: UndatedSearchEntry): number {
  return (
    b.sortTime - a.sortTime ||
    Number(a.entry.kind === 'todo') - Number(b.entry.kind === 'todo') ||
    compareTexts(a.entry.title, b.entry.title)
  );
}

function todoResult(services: Services, todo: TodoItem, query: string): UndatedSearchEntry {
  const { clock } = services.get(deviceKey);
  // Blank parts are dropped before joining: 带伞 and 车站 become "带伞 · 车站", while a lone location
  // stands without a dot.
  const texts = [todo.description, todo.location].filter(text => text?.trim());
  const shown = todo.copyWith({
    title: todo.title.trim() || '待办',
    description: excerptText(foundText([texts.join(' · ')], query)) || '未设置时间',
    location: null,
    allDay: true,
    start: clock.today,
  });
  const entry = services.get(agendaItemsKey).toViewEntry(shown);
  return {
    entry: { ...entry, color: entry.color ?? priorityColor(todo.priority) },
    kindLabel: '未计划',
    sortTime: (todo.updatedAt ?? todo.createdAt)?.instant ?? clock.instant,
  };
}

function noteResult(services: Services, note: Note, query: string): UndatedSearchEntry {
  const agenda = services.get(agendaItemsKey);
  const id = `note_${note.id}`;
  const text = excerptText(foundText([notePreviewText(note), note.plainText], query));
  const tag = note.tag.trim();
  // A locked text goes before everything else, so the note's own words do not show in the
  // description. After it come the excerpt, the tag, and last the words for an empty note.
  const item = new CalendarEvent({
    id,
    title: note.title.trim() || '便签',
    description: agenda.otherItem(id)?.lockedText ?? (text || (tag ? `标签：${tag}` : '未填写内容')),
    allDay: true,
    start: note.updatedAt.toDeviceTime(),
    categoryId: 'default_category_note',
  });
  const entry = agenda.toViewEntry(item);
  // An empty colour value also falls back to the entry's colour, which `??` would not do.
  return {
    entry: { ...entry, color: note.colorValue || entry.color },
    kindLabel: '便签',
    sortTime: note.updatedAt.instant,
  };
}
