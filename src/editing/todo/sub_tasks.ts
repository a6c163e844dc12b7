import type { DateTime } from '../../base/time/date_time.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';

/** A row of the form. The key stays with it wherever it is moved. */
export interface SubTask {
  readonly key: number;
  readonly item: TodoChecklistItem;
}

/** The sub-tasks of one form, and the text of the next one. */
export class SubTasks {
  rows: readonly SubTask[] = [];
  /** The text that was typed below the others, and not ended by Enter yet. */
  newText = '';
  private lastKey = 0;

  constructor(private readonly onChanged: () => void) {}

  get isEmpty(): boolean {
    return this.rows.length === 0 && this.newText.trim() === '';
  }

  get texts(): readonly string[] {
    return [...this.rows.map(({ item }) => item.content), this.newText];
  }

  /** The sub-tasks that are stored. Rows without a text are none. */
  itemsAt(now: DateTime): readonly TodoChecklistItem[] {
    const next = new TodoChecklistItem({ content: this.newText, createdAt: now });
    return [...this.rows.map(({ item }) => item), next].filter(({ content }) => content.trim() !== '');
  }

  replaceAll(items: readonly TodoChecklistItem[]): void {
    this.rows = items.map(item => ({ key: ++this.lastKey, item }));
    this.newText = '';
  }

  addAll(items: readonly TodoChecklistItem[]): void {
    this.rows = [...this.rows, ...items.map(item => ({ key: ++this.lastKey, item }))];
    this.onChanged();
  }

  setNewText(text: string): void {
    this.newText = text;
    this.onChanged();
  }

  add(now: DateTime): void {
    const content = this.newText.trim();
    if (content === '') return;
    const item = new TodoChecklistItem({ content, createdAt: now });
    this.rows = [...this.rows, { key: ++this.lastKey, item }];
    this.setNewText('');
  }

  setText(key: number, content: string): void {
    this.change(key, item => item.copyWith({ content }));
  }

  toggle(key: number, now: DateTime): void {
    this.change(key, item => {
      const isCompleted = !item.isCompleted;
      return item.copyWith({ isCompleted, completedAt: isCompleted ? now : null });
    });
  }

  remove(key: number): void {
    this.rows = this.rows.filter(row => row.key !== key);
    this.onChanged();
  }

  /** Moves a row to another place. Places are counted from 0. */
  move(from: number, to: number): void {
    const rows = [...this.rows];
    rows.splice(to, 0, ...rows.splice(from, 1));
    this.rows = rows;
    this.onChanged();
  }

  private change(key: number, change: (item: TodoChecklistItem) => TodoChecklistItem): void {
    this.rows = this.rows.map(row => (row.key === key ? { key, item: change(row.item) } : row));
    this.onChanged();
  }
}
