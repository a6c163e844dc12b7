import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { ItemSource, OtherItem } from '../../events/range/item_source.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { RecordCategory } from './record_category.ts';
import type { RecordManager } from './record_manager.ts';
import type { TrackerRecord } from './tracker_record.ts';

const idPrefix = 'record_';

interface RecordActions {
  /** Opens a record in the editor. True when something was saved. */
  edit(record: TrackerRecord, anchor?: Anchor): Promise<boolean>;
  /** Whether the user may change the record. For one of a locked item it asks for a proof. */
  isOwnerOf(record: TrackerRecord): Promise<boolean>;
}

/** Records as the calendar shows them. */
export class RecordItemSource implements ItemSource {
  private readonly items = new WeakMap<TrackerRecord, { of: RecordCategory; item: CalendarEvent }>();

  constructor(
    private readonly trackers: RecordManager,
    private readonly actions: RecordActions,
  ) {}

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    return this.trackers
      .recordsInRange(firstDay.epochDay, lastDay.epochDay)
      .map(record => this.itemOf(record));
  }

  otherItem(id: string): OtherItem | null {
    if (!id.startsWith(idPrefix)) return null;
    const record = recordOfItem(this.trackers, id);
    return {
      item: record && this.itemOf(record),
      goneText: '找不到追踪记录',
      ...(record && {
        tag: this.trackers.shownTagOf(this.trackers.categoryByName(record.name)),
        // To read a record of a locked item the panel is enough, which shows the item's name alone.
        ...(!this.trackers.categoryByName(record.name).isLock && {
          open: ({ anchor }) => void this.actions.edit(record, anchor),
        }),
        edit: anchor => this.actions.edit(record, anchor),
        setDate: async ({ year, month, day }) =>
          (await this.actions.isOwnerOf(record)) &&
          this.trackers.updateRecord(record.id, current => current.copyWith({ year, month, day })),
        delete: async () =>
          (await this.actions.isOwnerOf(record)) ? this.trackers.deleteRecord(record.id) : null,
      }),
    };
  }

  /** The record as an item of the calendar; the same object until the record or its item changes. */
  private itemOf(record: TrackerRecord): CalendarEvent {
    const category = this.trackers.categoryByName(record.name);
    const known = this.items.get(record);
    if (known?.of === category) return known.item;
    const item = new CalendarEvent({
      id: `${idPrefix}${record.id}`,
      // The values of a locked item are for its own page alone.
      title: (category.isLock ? category.name : recordTitle(record)) || '追踪',
      description: category.isLock ? null : record.desc || null,
      start: record.time,
      end: record.time,
      categoryId: 'default_category_record',
      color: category.colorValue || null,
    });
    this.items.set(record, { of: category, item });
    return item;
  }
}

const measures = ['', '时长', '时间', '次数', '数量', '距离', '记录'];

/** A title that reads as a sentence, such as 睡眠 7.5小时, also where the category says the name again: 睡眠时长. */
function recordTitle({ name, type, value, unit }: TrackerRecord): string {
  const category = type.trim();
  const more = category.replace(name, '');
  const subject = more === category ? `${name} ${category}` : measures.includes(more) ? name : category;
  return `${subject.trim()} ${value && `${value}${unit}`}`.trim();
}

/** Finds a record by its id on the calendar. */
export function recordOfItem(trackers: RecordManager, itemId: string): TrackerRecord | null {
  return itemId.startsWith(idPrefix) ? trackers.findRecordById(itemId.slice(idPrefix.length)) : null;
}
