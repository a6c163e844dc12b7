import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import {
  type AnniversaryEntry,
  buildAnniversaryEntries,
  nextAnniversaryDate,
} from '../../events/special_days/anniversaries.ts';
import { type BirthdayEntry, buildBirthdayEntries } from '../../events/special_days/birthdays.ts';
import { buildCountdownEntries } from '../../events/special_days/countdowns.ts';
import type { SpecialDayEntry } from '../../events/special_days/special_day_entry.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { isPrivate } from '../conversation/private_items.ts';
import { postNextStepHints } from '../routing/next_step_hints.ts';
import { explainFailure } from './answer_steps.ts';

type Entry = SpecialDayEntry & Partial<Pick<BirthdayEntry, 'zhouSui'> & Pick<AnniversaryEntry, 'years'>>;

export const specialDayLinks = {
  birthday: { label: '去看看全部生日', tab: 0 },
  anniversary: { label: '去看看全部纪念日', tab: 1 },
  countdown: { label: '去看看全部倒数日', tab: 2 },
};

export function specialDaysHandler(kind: SpecialDayKind): ActionHandler {
  return async request => {
    const { services, askedAt, intent, question } = request;
    request.showProgress('querySpecial');
    await services.get(eventManagerKey).whenLoaded();
    const entries = entriesOf(services, kind, askedAt.date);
    const days = entries.map(entry => describeSpecialDay(entry, askedAt.year)).sort(compareByDaysRemaining);
    const specialEventsData = JSON.stringify(days);
    await explainFailure('查询失败：', request.showAnswer('query-special-events', { specialEventsData }));
    // Later questions are about those that were named: 她属什么, 提前一周提醒我.
    const named = entries.flatMap(({ item }) => (isNamedIn(question, item.title) ? item : []));
    request.memory.recordTouchedItems(
      named.filter(item => !isPrivate(services, item)),
      'query',
    );
    const { label, tab } = specialDayLinks[kind];
    request.addNavigationLink(label, { destination: 'days_matter', tab });
    postNextStepHints(request, intent.nextActions);
  };
}

/** Tells whether a question names a special day. A doubled name may be said once: 我妈 is 妈妈. */
function isNamedIn(question: string, title: string): boolean {
  const [first = '', second] = title;
  return title !== '' && question.includes(title.length === 2 && first === second ? first : title);
}

function entriesOf(services: Services, kind: SpecialDayKind, today: DateTime): readonly Entry[] {
  const { events } = services.get(eventManagerKey);
  switch (kind) {
    case 'birthday':
      return buildBirthdayEntries(events, today);
    case 'anniversary':
      return buildAnniversaryEntries(events, today).flatMap(entry => withMilestone(entry, today));
    case 'countdown':
      return buildCountdownEntries(events, today, services.get(recurrenceExpanderKey));
  }
}

/** Lists an anniversary beside its milestone: whoever asks for the anniversary does not mean its thousandth day. */
function withMilestone(entry: AnniversaryEntry, today: DateTime): readonly Entry[] {
  const { item, nextDate, daysLeft, milestone } = entry;
  if (!milestone) return [entry];
  const ownDate = nextAnniversaryDate(item, today);
  return [
    { item: milestone, nextDate, daysLeft },
    ...(ownDate ? [{ item, nextDate: ownDate, daysLeft: ownDate.daysSince(today) }] : []),
  ];
}

function describeSpecialDay(
  { item, nextDate, daysLeft, zhouSui, years }: Entry,
  currentYear: number,
): JsonObject {
  const { id, title, start, specialData: data } = item;
  return {
    id,
    title,
    special_type: data?.type,
    start_date: start?.toIso() ?? '',
    is_lunar: data?.isLunar,
    is_leap_month: data?.isLeapMonth,
    origin_year: data?.effectiveOriginYear(currentYear),
    lunar_month: data?.lunarMonth,
    lunar_day: data?.lunarDay,
    // A day that is over has no next occurrence.
    ...(daysLeft >= 0 && {
      next_occurrence: nextDate.formatDateKey(),
      days_remaining: daysLeft,
      next_age: zhouSui,
      next_years: years,
    }),
  };
}

function compareByDaysRemaining(a: JsonObject, b: JsonObject): number {
  return Number(a.days_remaining ?? 999_999) - Number(b.days_remaining ?? 999_999);
}
