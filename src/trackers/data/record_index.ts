import { compareTexts } from '../../base/text/compare_texts.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { ItemIndex } from '../../storage/item_index.ts';
import { mergeCategories } from './merge_categories.ts';
import { normalizeItemText } from './normalize_item_text.ts';
import { RecordCategory } from './record_category.ts';
import { compareNewest, compareRecords, type TrackerRecord } from './tracker_record.ts';

/** What a press on a todo or a list has to know of an item. */
export interface TrackerItemSummary {
  readonly isCheckIn: boolean;
  /** Unit of the newest record. */
  readonly unit: string;
  readonly iconCodePoint: number;
  readonly colorValue: number;
}

/** All that is known under one name, as `normalizeItemText` gives it. */
interface NamedItem {
  /** Stored items by their ids. There are several where names differ by a blank. */
  readonly stored: Map<string, RecordCategory>;
  readonly records: Map<string, TrackerRecord>;
  /** The item as the user sees it. Null until it is asked for, and again after each change. */
  merged: RecordCategory | null;
  newestFirst: readonly TrackerRecord[] | null;
}

const noRecords: readonly TrackerRecord[] = [];

/** Items and records in memory, found by name. A change costs what has the same name, not the rest. */
export abstract class RecordIndex extends ItemIndex<TrackerRecord> {
  private readonly named = new Map<string, NamedItem>();
  private readonly recordsByDay = new Map<number, Set<TrackerRecord>>();
  /** Ids of records by the days of todos to which they belong. */
  private readonly recordIdByOccurrence = new Map<string, string>();
  private shownCategories: readonly RecordCategory[] | null = null;
  private inDisplayOrder: readonly RecordCategory[] | null = null;
  /** Names of items that cannot be read. Their records must not lie open for that. */
  private lostLocks: ReadonlySet<string> = new Set();

  /**
   * The items, one for each name, in no order that users know. The same list until something changes, with the same
   * objects.
   */
  get categories(): readonly RecordCategory[] {
    this.shownCategories ??= [...this.named.keys()].map(name => this.categoryByName(name));
    return this.shownCategories;
  }

  /**
   * The items with the starred ones first, then by their newest records, those without any last. The same list until
   * something changes.
   */
  get categoriesInDisplayOrder(): readonly RecordCategory[] {
    this.inDisplayOrder ??= [...this.categories].sort(
      (a, b) =>
        Number(b.isStar) - Number(a.isStar) ||
        compareNewest(this.recordsOfName(a.name)[0], this.recordsOfName(b.name)[0]) ||
        compareTexts(a.name, b.name),
    );
    return this.inDisplayOrder;
  }

  /** All records, in no order that users know. */
  get records(): readonly TrackerRecord[] {
    return this.items;
  }

  get hasAnyTracker(): boolean {
    return this.named.size > 0;
  }

  /** The item of this name. A name that is not known gives a new item. */
  categoryByName(name: string): RecordCategory {
    const key = normalizeItemText(name);
    const known = this.named.get(key);
    if (!known) return this.itemWithoutRow(key);
    known.merged ??=
      known.stored.size > 0
        ? mergeCategories(key, [...known.stored.values()], this.recordsOfName(key))
        : this.itemWithoutRow(key);
    return known.merged;
  }

  /** Whether the item is stored: records may come from the cloud before their item. */
  hasCategory(name: string): boolean {
    return this.storedCategories(name).length > 0;
  }

  hasRecordsOrCategory(name: string): boolean {
    return this.named.has(normalizeItemText(name));
  }

  /** All records of an item, the newest first; the same list until something changes. */
  recordsOfName(name: string): readonly TrackerRecord[] {
    const known = this.named.get(normalizeItemText(name));
    if (!known) return noRecords;
    known.newestFirst ??= [...known.records.values()].sort(compareRecords);
    return known.newestFirst;
  }

  findRecordById(id: string): TrackerRecord | null {
    return this.stored(id) ?? null;
  }

  /** The record of a todo's day, which has one at most. */
  findRecordOfOccurrence(todoOccurrenceKey: string): TrackerRecord | null {
    return this.stored(this.recordIdByOccurrence.get(todoOccurrenceKey) ?? '') ?? null;
  }

  /** The name of the item that a todo is linked to. The link knows it by the cloud's id, if it has one. */
  categoryOfRecord({ projectRemoteId, projectName }: TrackingLink): string {
    const linked = projectRemoteId && this.categories.find(({ remoteId }) => remoteId === projectRemoteId);
    return linked ? linked.name : normalizeItemText(projectName);
  }

  /**
   * What a press has to know of an item. Null when nothing has that name. With a type, the unit is that of its newest
   * record.
   */
  latestRecordSummary(name: string, type?: string): TrackerItemSummary | null {
    if (!this.hasRecordsOrCategory(name)) return null;
    const { isCheckIn, iconCodePoint, colorValue } = this.categoryByName(name);
    const newest = this.recordsOfName(name).find(record => type === undefined || record.type === type);
    return { isCheckIn, unit: newest?.unit ?? '', iconCodePoint, colorValue };
  }

  /** The records of some days, both included, by their numbers since 1970; in no order. */
  recordsInRange(firstDay: number, lastDay: number): readonly TrackerRecord[] {
    const records: TrackerRecord[] = [];
    for (const [day, ofDay] of this.recordsByDay) {
      if (day >= firstDay && day <= lastDay) records.push(...ofDay);
    }
    return records;
  }

  /** All stored items, each by itself, also where the user sees several as one. */
  get allStoredCategories(): readonly RecordCategory[] {
    return [...this.named.values()].flatMap(({ stored }) => [...stored.values()]);
  }

  /** All stored items that the user sees as the one of this name. */
  storedCategories(name: string): readonly RecordCategory[] {
    return [...(this.named.get(normalizeItemText(name))?.stored.values() ?? [])];
  }

  protected replaceCategories(categories: readonly RecordCategory[], lostLocks: readonly string[]): void {
    this.lostLocks = new Set(lostLocks.map(normalizeItemText));
    for (const { name, id } of this.allStoredCategories) this.updateCategory(name, id, null);
    for (const category of categories) this.updateCategory(category.name, category.id, category);
  }

  protected updateCategory(name: string, id: string, category: RecordCategory | null): void {
    const known = this.entryOf(name);
    if (category) known.stored.set(id, category);
    else known.stored.delete(id);
    known.merged = null;
    this.forgetLists();
    this.dropIfEmpty(name);
  }

  protected override updateIndex(id: string, record: TrackerRecord | null): void {
    const previous = this.stored(id);
    super.updateIndex(id, record);
    if (previous) this.takeOut(previous);
    if (record) this.putIn(record);
    if (previous && previous.name !== record?.name) this.dropIfEmpty(previous.name);
  }

  private itemWithoutRow(name: string): RecordCategory {
    return new RecordCategory({ name, isLock: this.lostLocks.has(name) });
  }

  private takeOut(record: TrackerRecord): void {
    const { id, todoOccurrenceKey } = record;
    if (this.recordIdByOccurrence.get(todoOccurrenceKey) === id) {
      this.recordIdByOccurrence.delete(todoOccurrenceKey);
    }
    const known = this.entryOf(record.name);
    known.records.delete(record.id);
    this.noteRecords(known);
    const ofDay = this.recordsByDay.get(record.epochDay);
    ofDay?.delete(record);
    if (ofDay?.size === 0) this.recordsByDay.delete(record.epochDay);
  }

  private putIn(record: TrackerRecord): void {
    const known = this.entryOf(record.name);
    known.records.set(record.id, record);
    this.noteRecords(known);
    if (record.todoOccurrenceKey !== '') this.recordIdByOccurrence.set(record.todoOccurrenceKey, record.id);
    if (!record.hasDay) return;
    const ofDay = this.recordsByDay.get(record.epochDay) ?? new Set();
    this.recordsByDay.set(record.epochDay, ofDay.add(record));
  }

  /** Forgets what follows from the records. What an item looks like depends on them only where several are merged. */
  private noteRecords(known: NamedItem): void {
    known.newestFirst = null;
    this.inDisplayOrder = null;
    if (known.stored.size < 2) return;
    known.merged = null;
    this.forgetLists();
  }

  private entryOf(name: string): NamedItem {
    const key = normalizeItemText(name);
    const known = this.named.get(key);
    if (known) return known;
    const added: NamedItem = { stored: new Map(), records: new Map(), merged: null, newestFirst: null };
    // Nothing can be asked for without a name, so it is not kept.
    if (key === '') return added;
    this.named.set(key, added);
    this.forgetLists();
    return added;
  }

  private dropIfEmpty(name: string): void {
    const key = normalizeItemText(name);
    const known = this.named.get(key);
    if (!known || known.stored.size > 0 || known.records.size > 0) return;
    this.named.delete(key);
    this.forgetLists();
  }

  private forgetLists(): void {
    this.shownCategories = null;
    this.inDisplayOrder = null;
  }
}
