import { deviceKey } from '../../app_state/device_services.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { saveSpecialDay } from '../../special_days/form/save_special_day.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { readSpecialDate } from '../records/create_special_handler.ts';
import { reasonAgainst } from './change_item.ts';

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
  const reason = reasonAgainst(services, event, event.id);
  if (reason !== null) throw new RefusedChangeError(reason);
  const isYearSaid = type === 'countdown' || Boolean(fields?.origin_year);
  const year = isYearSaid ? said.year : (specialDayFieldsOf(event, today.year).date?.year ?? said.year);
  const changes = { date: { ...said, year } };
  const outcome = await saveSpecialDay(services, { opened: event, changes, isNew: false });
  const saved = services.get(eventManagerKey).getEvent(event.id);
  if (outcome === 'saved' && saved) return saved;
  throw new RefusedChangeError('这个日程已被删除');
}
