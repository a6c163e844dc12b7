import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { looseInteger, looseTimestamp } from '../../base/text/loose_numbers.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { PulledRow } from '../../cloud/cloud_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { eventFromCloudJson } from '../../events/cloud/read_event.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { eventSchema } from '../../events/store/event_schema.ts';
import { defaultNoteColor, Note, noteTime } from '../../notes/store/note.ts';
import type { NoteEdit } from '../../notes/store/note_edit.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { noteSchema } from '../../notes/store/note_store.ts';
import { noteTitleFromContent } from '../../notes/store/note_title.ts';
import type { DatabaseSchema, Databases, SqlRow, SqlValue, Statement } from '../../platform/sqlite.ts';
import { ShiftPlan } from '../../special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { shiftSchema } from '../../special_days/shifts/store/shift_schedule_database.ts';
import type { PlainEdit } from '../../storage/item_edit.ts';
import type { TodoEdit } from '../../todos/changes/todo_edit.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { CloudRelations } from '../../todos/cloud/cloud_relations.ts';
import { todoFromCloudMap } from '../../todos/cloud/read_todo.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { todoSchema } from '../../todos/store/todo_schema.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { normalizeItemText } from '../../trackers/data/normalize_item_text.ts';
import type { RecordEdit } from '../../trackers/data/record_edit.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordSchema } from '../../trackers/data/record_schema.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';

/** One of the old files, with how its rows are read and stored here. */
export interface OldKind<Item, Edit extends { readonly statements: Statement[] }> {
  readonly file: string;
  /** The name of its rows in the log. */
  readonly label: string;
  /** The file to which its rows go. */
  readonly target: string;
  /**
   * A function, since some kinds hand over a schema that is made from the databases, while others
   * wrap a constant.
   */
  schema(databases: Databases): DatabaseSchema;
  /** Reads a row. Null for what has no place here. Fails for what cannot be read. */
  read(row: SqlRow): Item | null;
  /**
   * Gives its work the edit that put needs, so rows put within one change share one edit.
   */
  readonly store: { change(work: (edit: Edit) => void): Promise<void> };
  /**
   * Runs synchronously inside the work of change. What has to wait for something belongs in
   * complete.
   */
  put(edit: Edit, item: Item): void;
  /** Does what the rows still need once they are stored. */
  complete?(): Promise<void>;
}

/** A row as the cloud would send it. The old files hold events and todos in that form. */
function newRow(data: JsonObject): PulledRow {
  // Each call makes a new id, so the same row read twice gives two items that cannot be matched by
  // it.
  const clientId = crypto.randomUUID();
  return { id: '', clientId, data, userData: '', isDeleted: false, updateTime: 0 };
}

/**
 * These numbers overlap with the old ones but differ in meaning: an old 2 is an anniversary, which
 * is 1 here, while 2 here is a birthday. Translate a number once only.
 */
const [ordinary, anniversary, birthday, countdown] = [0, 1, 2, 3];
/** The types of events by their old numbers. All others are days that every calendar has by itself. */
const eventTypes = new Map([
  [0, ordinary],
  [1, ordinary],
  [2, anniversary],
  [4, birthday],
  [8, ordinary],
]);
/**
 * Found in the special data alone. The row of an old countdown has the type of an anniversary.
 */
const oldCountdown = 6;

/** A row with its type as it is called now. The exact data name it once more. */
function withEventType(row: SqlRow, type: number): JsonObject {
  // JSON within JSON: the special data are decoded from a field of the decoded ext_data. If either
  // step yields nothing, only event_type is replaced and ext_data stays as it was.
  const exact = decodeJsonObject(row.ext_data);
  const special = decodeJsonObject(exact?.specialData);
  if (!special) return { ...row, event_type: type };
  // The type is the translated one here. An old row with event_type 2 and special type 6 gets
  // event_type 1 and special type 3; with any other special type, both become 1.
  const isCountdown = type === anniversary && looseInteger(special.type) === oldCountdown;
  const specialData = { ...special, type: isCountdown ? countdown : type };
  return { ...row, event_type: type, ext_data: { ...exact, specialData } };
}

export function oldEvents(services: Services): OldKind<CalendarEvent, EventEdit> {
  const { clock } = services.get(deviceKey);
  const calendars = services.get(calendarAccountManagerKey);
  return {
    file: 'event.db',
    label: '条旧版日程',
    target: 'events.db',
    schema: () => eventSchema,
    read(row) {
      // An old 4 gives 2, and a number outside the map, such as 3, gives undefined and drops the
      // row. The check must be for undefined, because ordinary is 0.
      const type = eventTypes.get(looseInteger(row.event_type));
      if (type === undefined) return null;
      // The feed's id is cleared for the reader, so the test for feeds below has to look at the
      // row itself.
      const data = { ...withEventType(row, type), rss_id: 0 };
      const event = eventFromCloudJson(newRow(data), null, { calendars, clock });
      // Entries of a subscribed feed are dropped unless they carry special data of their own. This
      // is known only after the event has been read.
      const isOfFeed = looseInteger(row.rss_id) > 0 && (event.specialData?.type ?? 'none') === 'none';
      return isOfFeed ? null : event;
    },
    store: services.get(eventManagerKey),
    put(edit, event) {
      edit.isCounted = false;
      edit.addEvent(event, { touch: event.createdAt === null });
    },
  };
}

export function oldTodos(services: Services): OldKind<TodoItem, TodoEdit> {
  const todos = services.get(todoManagerKey);
  const lists = services.get(todoAccountStoreKey);
  // One object serves both read and complete, so the search at the end works with the same
  // relations that the rows were read with.
  const relations = new CloudRelations(todos, lists, services.get(todoTagManagerKey));
  return {
    file: 'todo.db',
    label: '条旧版待办',
    target: 'todos.db',
    schema: () => todoSchema,
    read: row => todoFromCloudMap(newRow(row), null, relations),
    store: todos,
    put: (edit, todo) => edit.addTodo(todo, { touch: todo.createdAt === null }),
    // In the old files, tags were only names.
    async complete() {
      await todos.whenLoaded();
      await relations.findAgain();
    },
  };
}

export function oldNotes(services: Services): OldKind<Note, NoteEdit> {
  const { clock } = services.get(deviceKey);
  return {
    file: 'note.db',
    label: '条旧版便签',
    target: 'notes.db',
    schema: () => noteSchema,
    // The clock is read for each row, not when the kind is made.
    read: row => noteOfRow(row, clock.instant),
    store: services.get(noteManagerKey),
    put: (edit, note) => void edit.createNote(note, { touch: false }),
  };
}

function noteOfRow(row: SqlRow, now: number): Note {
  const content = textForm(row.content) ?? '';
  // The title comes from the content, not from a column. Each of the two times asks for its own
  // column first and the other one second; a result of 0 counts as missing, and the present time
  // is taken.
  return new Note({
    title: noteTitleFromContent(content),
    content,
    colorValue: noteColorOf(row.color),
    createdAt: noteTime(looseTimestamp(row, ['create_time', 'update_time']) || now),
    updatedAt: noteTime(looseTimestamp(row, ['update_time', 'create_time']) || now),
    isStar: looseInteger(row.is_star) === 1,
    isLock: looseInteger(row.is_lock) === 1,
    tag: textForm(row.tag) ?? '',
    year: looseInteger(row.year),
    month: looseInteger(row.month),
    day: looseInteger(row.day),
  });
}

/** The colour of a note. Colours were signed numbers, and 0 stood for grey. */
function noteColorOf(value: SqlValue = null): number {
  // A missing column arrives as null through the default. Numbers lose their fraction, and the
  // rest is parsed as text.
  const color = typeof value === 'number' ? Math.trunc(value) : parseInteger(value);
  // The shift turns a signed number into the unsigned one with the same 32 bits: -16777216 becomes
  // 4278190080, which is 0xff000000. A 0 stays 0 and so falls through to the grey, whereas an
  // unreadable value gets the default colour.
  return color === null ? defaultNoteColor : color >>> 0 || 0xff9e9e9e;
}

export function oldRecords(services: Services): OldKind<TrackerRecord, RecordEdit> {
  return {
    file: 'record.db',
    label: '条旧版追踪记录',
    target: 'records.db',
    schema: recordSchema,
    read(row) {
      const textOf = (name: string) => textForm(row[name]) ?? '';
      const record = new TrackerRecord({
        name: textOf('name'),
        type: textOf('type'),
        desc: textOf('desc'),
        unit: textOf('unit'),
        value: textOf('value'),
        year: looseInteger(row.year),
        month: looseInteger(row.month),
        day: looseInteger(row.day),
        hour: looseInteger(row.hour),
        minute: looseInteger(row.min),
      });
      // A record whose name is blank after normalizing is dropped. The check uses the name as the
      // record holds it.
      return normalizeItemText(record.name) === '' ? null : record;
    },
    store: services.get(recordManagerKey),
    put: (edit, record) => void edit.createRecord(record),
  };
}

export function oldPlans(services: Services): OldKind<ShiftPlan, PlainEdit<ShiftPlan>> {
  // Also asked for its active plan while plans are being put, so an enabled plan can come in
  // switched off.
  const plans = services.get(arrangeManagerKey);
  return {
    file: 'arrange.db',
    label: '条旧版排班',
    target: 'arranges.db',
    schema: shiftSchema,
    // The fixed values must follow the spread, or the old row's id and sync marks would win over
    // them.
    read: row => ShiftPlan.fromJson({ ...row, id: 0, sync_id: 0, is_sync: false, is_delete: false }),
    store: plans,
    // A plan that is on the calendar already stays there.
    put: (edit, plan) =>
      plans.takePlan(edit, plan.copyWith({ enable: plan.enable && !plans.activePlan }), null),
  };
}
