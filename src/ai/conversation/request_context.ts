import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionContext, RecentTurn } from './action_context.ts';
import type { IntentRecord } from './action_request.ts';
import { selectCandidateItems } from './candidate_items.ts';
import {
  type ContextEntity,
  type ConversationMemory,
  entityToMap,
  quotedSubjectsOf,
} from './conversation_memory.ts';
import { isContextDependent } from './is_context_dependent.ts';
import { noteMapsForAi, recordMapsForAi, todoMapsForAi } from './item_lists.ts';
import type { AiChatMessage } from './messages.ts';
import { isLockable, isPrivateSubject, type Subject } from './private_items.ts';
import { latestAssistantContent, recentTurns, subjectsOfMessage } from './recent_turns.ts';

interface ContextNeeds {
  readonly services: Services;
  readonly chat: { readonly messages: readonly AiChatMessage[]; readonly memory: ConversationMemory };
  readonly askedAt: DateTime;
  /** All that was typed; what was said before it counts as context. */
  readonly input: string;
  /** The part of the input that this request is about. */
  readonly question: string;
  readonly intent: IntentRecord;
}

/** Names the request that finds out what an input is about. */
export const routingAction = 'intention_routing';

/** Actions for which it matters who asks. */
const personal = /^(chat|plan|create|create_birthday)$/;

/** What goes along with one request. Each list is gathered when it is first asked for: most requests need none. */
export class RequestContext implements ActionContext {
  readonly recentTurns: readonly RecentTurn[];
  readonly recentEntityMaps: readonly JsonObject[];
  private readonly entities: readonly ContextEntity[];
  private readonly contextMinutes: number;
  private readonly range: { readonly start: DateTime; readonly end: DateTime } | null;
  #candidates: readonly AgendaItem[] | null = null;
  readonly #sent = new Map<string, Subject>();
  private readonly messages: readonly AiChatMessage[];

  constructor(private readonly needs: ContextNeeds) {
    const { services, chat, askedAt, input, question, intent } = needs;
    const { startDate = '', endDate = '' } = intent;
    const start = DateTime.parse(startDate);
    const end = DateTime.parse(endDate);
    this.range = start && end && { start, end };
    this.contextMinutes = intent.contextMinutes ?? 0;

    // A new note refers to nothing that was shown.
    const isNew = /^create_/.test(intent.action);
    const withEntities =
      this.contextMinutes > 0 || this.range !== null || (isContextDependent(question) && !isNew);

    const window = this.contextMinutes < 1 ? 45 : Math.max(this.contextMinutes, 30);
    const since = askedAt.add(-window * microsPerMinute);
    const isOpen = (subjects: readonly Subject[]) =>
      !subjects.some(subject => isPrivateSubject(services, subject));
    const known = chat.memory.contextEntities.filter(
      entity => !entity.updatedAt.isBefore(since) && isOpen(quotedSubjectsOf(entity)),
    );
    const messages = openMessages(chat.messages, isOpen);
    this.messages = messages;
    this.entities = withEntities ? known.slice(0, 10) : [];
    this.addSent([...messages.flatMap(subjectsOfMessage), ...known.flatMap(quotedSubjectsOf)]);
    this.recentEntityMaps = this.entities.map(entityToMap);
    this.recentTurns = recentTurns(messages, input, { mostQuestions: 4 });
  }

  get candidates(): readonly AgendaItem[] {
    const { services, chat, askedAt, question, intent } = this.needs;
    const { contextMinutes, range, entities } = this;
    const { action } = intent;
    const { memory } = chat;
    const request = { services, memory, action, question, askedAt, range, contextMinutes, entities };
    this.#candidates ??= this.sending('', selectCandidateItems(request));
    return this.#candidates;
  }

  private addSent(subjects: readonly Subject[]): void {
    for (const subject of subjects)
      if (isLockable(this.needs.services, subject)) this.#sent.set(`${subject.type} ${subject.id}`, subject);
  }

  get candidateMaps(): readonly JsonObject[] {
    return this.candidates.map(item => item.toBriefMap());
  }

  get todoMaps(): readonly JsonObject[] {
    return todoMapsForAi(this.needs.services, this.listRequest, this.needs.askedAt.date);
  }

  get noteMaps(): readonly JsonObject[] {
    return this.sending('note', noteMapsForAi(this.needs.services, this.listRequest));
  }

  get recordMaps(): readonly JsonObject[] {
    return this.sending('record', recordMapsForAi(this.needs.services, this.listRequest));
  }

  get sentSubjects(): readonly Subject[] {
    return [...this.#sent.values()];
  }

  sending<Item extends { readonly id?: unknown }>(type: string, items: readonly Item[]): readonly Item[] {
    this.addSent(items.map(({ id }) => ({ type, id: String(id) })));
    return items;
  }

  get userProfile(): string {
    const { services, askedAt, intent } = this.needs;
    return personal.test(intent.action) ? userProfileLine(services, askedAt) : '';
  }

  get shownLists(): readonly (readonly AgendaItem[])[] {
    const last = this.messages.findLastIndex(({ content }) => 'items' in content);
    const first = this.messages.slice(0, last + 1).findLastIndex(({ isUser }) => isUser);
    const shown = this.messages.slice(first + 1, last + 1);
    return shown.flatMap(({ content }) => ('items' in content ? [content.items] : []));
  }

  get latestAnswer(): string | null {
    return latestAssistantContent(this.messages);
  }

  private get listRequest() {
    const { question, intent } = this.needs;
    return { action: intent.action, question, recentEntityMaps: this.recentEntityMaps };
  }
}

/** Leaves out answers that speak of something locked, and the questions that led to them. */
function openMessages(
  messages: readonly AiChatMessage[],
  isOpen: (subjects: readonly Subject[]) => boolean,
): readonly AiChatMessage[] {
  let isTurnOpen = true;
  return messages
    .toReversed()
    .filter(message => {
      const isMessageOpen = isOpen(subjectsOfMessage(message));
      const isKept = isMessageOpen && (!message.isUser || isTurnOpen);
      isTurnOpen = message.isUser || (isTurnOpen && isMessageOpen);
      return isKept;
    })
    .reverse();
}

/** Describes the user, such as name=小林 birthday=2000-12-31 age=26. */
function userProfileLine(services: Services, { year, month, day }: DateTime): string {
  const users = services.find(userManagerKey);
  const name = users?.currentUser?.nickname.trim();
  const birthday = DateTime.parse(users?.userSettings?.birthday ?? '');
  const isBeforeBirthday =
    birthday && (month < birthday.month || (month === birthday.month && day < birthday.day));
  const parts = [
    name && `name=${name}`,
    birthday && `birthday=${birthday.formatDateKey()}`,
    birthday && `age=${year - birthday.year - Number(isBeforeBirthday)}`,
  ];
  return parts.filter(Boolean).join(' ');
}
