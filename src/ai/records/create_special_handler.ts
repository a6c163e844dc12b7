import { deviceKey } from '../../app_state/device_services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { newSpecialDay } from '../../special_days/form/special_day_event.ts';
import { type SpecialDayKind, specialDayKindLabel } from '../../special_days/form/special_day_kind.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { explainFailure } from '../dates/answer_steps.ts';
import { specialDayLinks } from '../dates/special_days_handler.ts';
import { parseAiDate } from '../dates/tool_dates.ts';

/** Stores birthdays, anniversaries and countdowns at once, and names those that have no date. */
export const createSpecial: ActionHandler = async request => {
  const { services, memory } = request;
  request.showProgress('createSpecial');
  const answer = await explainFailure('创建失败：', request.ask('extract-special-event'));
  const said = (Array.isArray(answer) ? answer : [answer]).filter(isJsonObject);
  if (said.length === 0) {
    request.addAssistantText('这次没认出特殊日期信息，换个说法我再试试。');
    return request.addCard({ kind: 'text', text: '可以这样说：爸爸的生日是3月5日。' });
  }
  const { today } = services.get(deviceKey).clock;
  const read = said.map(fields => ({ fields, event: specialDayFrom(fields, today) }));
  const named = read.flatMap(({ event }) => event ?? []);
  if (named.length === 0) {
    return request.addAssistantText('这次没认出有效的日期信息，换个说法我再试试。');
  }
  const stored = services.get(eventManagerKey).events;
  const events = named.filter(event => !stored.some(other => isSameSpecialDay(other, event)));
  if (events.length === 0) {
    const names = named.map(({ title }) => `「${title}」`).join('、');
    return request.addAssistantText(`${names}已经记过了，日期也是这一天。`);
  }
  await services.get(eventManagerKey).change(edit => {
    for (const event of events) edit.addEvent(event);
  });
  memory.recordCreated(events);
  for (const categoryId of new Set(events.map(event => event.categoryId)))
    tellWhereHidden(services, { categoryId });
  request.addCard({ kind: 'specialEventCard', text: describeCreatedSpecialDates(events), events });
  const left = read.flatMap(({ fields, event }) => (event ? [] : (textForm(fields.title) ?? '未命名')));
  if (left.length > 0)
    request.addCard({ kind: 'text', text: `没有认出这些的日期，请再说一次：${left.join('、')}` });
  for (const kind of kindsOf(events)) {
    const { label, tab } = specialDayLinks[kind];
    request.addNavigationLink(label, { destination: 'days_matter', tab });
  }
};

/** Whether both are the same special day, also when only one of them has its year. */
function isSameSpecialDay(a: CalendarEvent, b: CalendarEvent): boolean {
  const [old, now] = [a, b].map(({ title, start, specialData: data }) => {
    const day = data?.isLunar
      ? [data.lunarMonth, data.lunarDay, data.isLeapMonth]
      : [start?.month, start?.day];
    return JSON.stringify([title.trim(), data?.type, data?.isLunar, ...day]);
  });
  return !a.deletedAt && old === now;
}

function specialDayFrom(fields: JsonObject, today: DateTime): CalendarEvent | null {
  const { type, title } = fields;
  const kind = type === 'birthday' || type === 'anniversary' ? type : 'countdown';
  const name = nameOf(textForm(title) ?? '');
  const date = readSpecialDate(fields, kind, today);
  return date && name !== '' ? newSpecialDay(kind, { name, date }, today) : null;
}

/** Reads the date of a special day; null when there is none. The year is 0 where nobody has said that of a birth. */
export function readSpecialDate(
  fields: JsonObject,
  kind: SpecialDayKind,
  today: DateTime,
): PickedDate | null {
  const { is_lunar: isLunar, is_leap_month: isLeapMonth, no_year: hasNoYear } = fields;
  const solar = parseAiDate(fields.date);
  if (!solar) return null;
  const own = toPickedDate(solar, isLunar === true);
  const [month, day] = [fields.lunar_month, fields.lunar_day].map(parseInteger);
  const said = parseInteger(fields.origin_year);
  // A birthday that is still to come is the next one, so its year is not that of the birth.
  const mayBeUnknown = hasNoYear === true || (kind === 'birthday' && !said && solar.isAfter(today));
  const isUnknown = kind !== 'countdown' && mayBeUnknown;
  return {
    ...own,
    ...(own.isLunar && month && day && { month, day, isLeapMonth: isLeapMonth === true }),
    year: isUnknown ? 0 : (kind !== 'countdown' && said) || own.year,
  };
}

/** Leaves out the kind of the day: 妈妈的生日 is that of 妈妈. */
function nameOf(title: string): string {
  return title
    .trim()
    .replace(/(?<=.)(?:的?生日|的?纪念日|的?倒数日)$/, '')
    .trim();
}

function describeCreatedSpecialDates(events: readonly CalendarEvent[]): string {
  const [kind, ...others] = kindsOf(events);
  const label = kind && others.length === 0 ? `${specialDayKindLabel(kind)}信息` : '特殊日期信息';
  return `我提取了${events.length}条${label}，并已成功创建`;
}

function kindsOf(events: readonly CalendarEvent[]): readonly SpecialDayKind[] {
  const kinds = events.flatMap(({ specialData }) =>
    specialData && specialData.type !== 'none' ? specialData.type : [],
  );
  return [...new Set(kinds)];
}
