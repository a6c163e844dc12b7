/*
 * Works out what a question changes of a special day and applies it, to the store or to a copy
 * only. `specialDayFields` comes first, and its result fits both `updateSpecialDay` and
 * `changedSpecialDay`. A date takes the way of special days and leaves the other fields aside;
 * without one the change goes the way of ordinary items.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { saveSpecialDay } from '../../special_days/form/save_special_day.ts';
import { changeSpecialDay } from '../../special_days/form/special_day_event.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { readSpecialDate } from '../records/create_special_handler.ts';
import { reasonAgainst } from './change_item.ts';
import { updateDraft, updateItem } from './update_item.ts';

/** What a question changes of a special day: its date, which may be lunar, else the other fields. */
export async function specialDayFields(
  request: ActionRequest,
  event: CalendarEvent,
  fields: JsonObject,
): Promise<SpecialDayUpdate> {
  // The date was settled before, so the service is not asked again.
  if ('specialDate' in fields) return fields;
  const specialDate = (await dateSaidOf(request, event)) ?? dateWithYear(request.services, event, fields);
  return specialDate ? { specialDate } : besideDate(fields);
}

export interface SpecialDayUpdate extends JsonObject {
  readonly specialDate?: PickedDate;
}

export function updateSpecialDay(
  services: Services,
  event: CalendarEvent,
  { specialDate, ...others }: SpecialDayUpdate,
): Promise<AgendaItem> {
  return specialDate ? saveDate(services, event, specialDate) : updateItem(services, event, others);
}

/** The changed special day, not stored yet. */
export function changedSpecialDay(
  services: Services,
  event: CalendarEvent,
  { specialDate: date, ...others }: SpecialDayUpdate,
): AgendaItem {
  const { today } = services.get(deviceKey).clock;
  if (date) return changeSpecialDay(event, { date }, today) ?? event;
  // `updateDraft` throws when nothing is named, so an empty change gives the event back as it is.
  return Object.keys(others).length > 0 ? updateDraft(services, event, others) : event;
}

/**
 * Drops what would move or repeat the event like an ordinary one; its day changes through
 * `specialDate` only.
 */
function besideDate({ start, end, allDay, recurrence, ...others }: JsonObject): JsonObject {
  return others;
}

/** The date with the year that was said, as in 他是85年的. */
function dateWithYear(
  services: Services,
  event: CalendarEvent,
  { origin_year: said }: JsonObject,
): PickedDate | null {
  const { today } = services.get(deviceKey).clock;
  const [year, { date }] = [parseInteger(said), specialDayFieldsOf(event, today.year)];
  // Month and day stay as known and only the year is replaced. A year of 0 counts as none.
  return year && date ? { ...date, year } : null;
}

/** The date that the question names; null when it names none. */
async function dateSaidOf(request: ActionRequest, event: CalendarEvent): Promise<PickedDate | null> {
  const { type = 'none' } = event.specialData ?? {};
  const answer = await request.ask('extract-special-event');
  // The answer may be one object or a list; the first object in it counts.
  const [fields] = [answer].flat().filter(isJsonObject);
  const { today } = request.services.get(deviceKey).clock;
  const said = fields && type !== 'none' ? readSpecialDate(fields, type, today) : null;
  if (!said) return null;
  const isYearSaid = type === 'countdown' || Boolean(fields?.origin_year);
  // Unless a year was said, the known one stays: a birthday of 1985 moved from 3 to 5 May remains
  // in 1985. A countdown takes the year that was read.
  const year = isYearSaid ? said.year : (specialDayFieldsOf(event, today.year).date?.year ?? said.year);
  return { ...said, year };
}

async function saveDate(services: Services, event: CalendarEvent, date: PickedDate): Promise<CalendarEvent> {
  // This way does not pass through `updateItem`, so it has to ask for itself whether the event may
  // be changed, before anything is saved.
  const reason = reasonAgainst(services, event, event.id);
  if (reason !== null) throw new RefusedChangeError(reason);
  const outcome = await saveSpecialDay(services, { opened: event, changes: { date }, isNew: false });
  // Read back from the store, so the caller gets the event as saved; a missing one is refused
  // below.
  const saved = services.get(eventManagerKey).getEvent(event.id);
  if (outcome === 'saved' && saved) return saved;
  throw new RefusedChangeError('这个日程已被删除');
}
