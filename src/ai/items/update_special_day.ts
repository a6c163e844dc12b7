import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { saveSpecialDay } from '../../special_days/form/save_special_day.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { readSpecialDate } from '../records/create_special_handler.ts';
import { reasonAgainst } from './change_item.ts';

/** 他是85年的 */
export async function setBirthYear(
  { services }: ActionRequest,
  event: CalendarEvent,
  year: number,
): Promise<CalendarEvent> {
  const { today } = services.get(deviceKey).clock;
  const { date } = specialDayFieldsOf(event, today.year);
  return saveDate(services, event, date && { ...date, year });
}

/** Gives a birthday the date that the question names, which may be a lunar one. Null when it names none. */
export async function updateSpecialDay(
  request: ActionRequest,
  event: CalendarEvent,
): Promise<CalendarEvent | null> {
  const { services } = request;
  const { type = 'none' } = event.specialData ?? {};
  const answer = await request.ask('extract-special-event');
  const [fields] = [answer].flat().filter(isJsonObject);
  const { today } = services.get(deviceKey).clock;
  const said = fields && type !== 'none' ? readSpecialDate(fields, type, today) : null;
  if (!said) return null;
  const isYearSaid = type === 'countdown' || Boolean(fields?.origin_year);
  const year = isYearSaid ? said.year : (specialDayFieldsOf(event, today.year).date?.year ?? said.year);
  return saveDate(services, event, { ...said, year });
}

async function saveDate(
  services: Services,
  event: CalendarEvent,
  date: PickedDate | null,
): Promise<CalendarEvent> {
  const reason = reasonAgainst(services, event, event.id);
  if (reason !== null) throw new RefusedChangeError(reason);
  const outcome = await saveSpecialDay(services, { opened: event, changes: { date }, isNew: false });
  const saved = services.get(eventManagerKey).getEvent(event.id);
  if (outcome === 'saved' && saved) return saved;
  throw new RefusedChangeError('这个日程已被删除');
}
