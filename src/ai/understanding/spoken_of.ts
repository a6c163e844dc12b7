import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { type ContextEntity, subjectsOf } from '../conversation/conversation_memory.ts';
import type { AiChatMessage } from '../conversation/messages.ts';
import { isPrivateSubject } from '../conversation/private_items.ts';
import { nextDayItem } from '../items/meant_item.ts';
import { readSpans } from '../words/named_spans.ts';

export interface ChatPlace {
  readonly services: Services;
  readonly chat: Pick<AiChatSession, 'messages' | 'memory'>;
  readonly now: DateTime;
}

const mostMinutes = 45;
const changesOrShows = /^(?:query|query_todo|create|update|set_reminder|tell|query_course)/;

/**
 * The items that were shown or changed last, in the order in which they were shown. For 第二个 there must have been at
 * least two.
 */
export function itemsSpokenOf({ services, chat, now }: ChatPlace, least = 1): readonly AgendaItem[] {
  const newest = chat.memory.contextEntities.find(
    entity => entity.relatedIds.length >= least && isFresh(entity, now),
  );
  if (!newest || !changesOrShows.test(newest.sourceAction)) return [];
  if (subjectsOf(newest).some(subject => isPrivateSubject(services, subject))) return [];
  return newest.relatedIds.flatMap(id => itemWithId(services, id) ?? []);
}

/** The one item that was changed or shown since the last question. Empty when there were several, or none. */
export function shownAlone(place: ChatPlace): readonly AgendaItem[] {
  const { chat } = place;
  const lastAsked = questionBefore(place);
  const newest = chat.memory.contextEntities.find(({ relatedIds }) => relatedIds.length > 0);
  const isNew = newest && lastAsked && !newest.updatedAt.isBefore(lastAsked.createdAt);
  const items = isNew ? itemsSpokenOf(place) : [];
  return items.length === 1 ? items : [];
}

export function questionBefore({ chat, now }: ChatPlace): AiChatMessage | undefined {
  return chat.messages.findLast(({ isUser, createdAt }) => isUser && createdAt.isBefore(now));
}

function isFresh({ updatedAt }: ContextEntity, now: DateTime): boolean {
  return now.since(updatedAt) < mostMinutes * 60_000_000;
}

/** Finds an item by its id, also a lesson, which stands in its timetable. */
export function itemWithId(services: Services, id: string): AgendaItem | null {
  return findItemById(services, id) ?? services.get(agendaItemsKey).otherItem(id)?.item ?? null;
}

const writtenDay = /(?:(?<year>\d{4})[-年])?(?<month>\d{1,2})[-月](?<day>\d{1,2})(?!\d)日?/;

/** The day that was just spoken of: that of the last answer, else of the last question. */
export function daySpokenOf({ services, chat, now }: ChatPlace): DateTime | null {
  const { messages } = chat;
  const lastAsked = messages.findLastIndex(({ isUser, createdAt }) => isUser && createdAt.isBefore(now));
  const answers = messages.slice(lastAsked + 1);
  for (const { content, isUser } of answers) {
    const text = content.kind === 'markdown' ? content.markdown : content.kind === 'text' ? content.text : '';
    if (isUser) continue;
    const { year = '', month = '', day = '' } = writtenDay.exec(text)?.groups ?? {};
    if (month)
      return now.date.with({ year: Number(year || now.year), month: Number(month), day: Number(day) });
  }
  const [item, ...others] = itemsSpokenOf({ services, chat, now });
  const proposed = answers.flatMap(({ content }): readonly AgendaItem[] =>
    'importType' in content ? (content.importType === 'events' ? content.events : content.todos) : [],
  );
  const meant = item && others.length === 0 ? item : proposed.length === 1 ? proposed[0] : undefined;
  if (meant) return nextDayItem(services, meant).deviceStart()?.date ?? null;
  const asked = messages[lastAsked]?.content;
  const [span, ...more] = asked?.kind === 'text' ? readSpans(asked.text, now.date) : [];
  return span && more.length === 0 && span.first.isSameDay(span.last) ? span.first : null;
}
