import type { SkillBody } from '../../ai_client/skills.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ActionContext } from './action_context.ts';
import type { ConversationMemory } from './conversation_memory.ts';
import type { AnswerLink, MarkdownAnswer, MessageContent } from './messages.ts';

/** What the routing has found in a request. It comes from outside: fields may be missing or of any type. */
export interface IntentRecord {
  readonly action: string;
  readonly needData?: boolean;
  readonly originText?: string;
  readonly startDate?: string;
  readonly endDate?: string;
  /** How many minutes back the conversation matters. */
  readonly contextMinutes?: number;
  readonly nextActions?: readonly string[];
  /** All fields that came, for handlers with some of their own. */
  readonly fields: Readonly<Record<string, unknown>>;
}

/** One request of a turn, and all that its handler may do. After 停止 or 清空对话 nothing of it has any effect. */
export interface ActionRequest {
  readonly intent: IntentRecord;
  /** The part of the input that this request is about. */
  readonly question: string;
  /** What the user's clock showed when it was asked: 今天 is that day, however late the answer comes. */
  readonly askedAt: DateTime;
  readonly context: ActionContext;
  readonly signal: AbortSignal;
  readonly services: Services;
  /**
   * What the conversation was about. After a change call `recordTouchedItems(items, action)`, so that 把它改到十点 finds it.
   */
  readonly memory: ConversationMemory;

  /**
   * Asks a skill. `localTime` and `inputText`, the question with what was said before, are added unless the body has its
   * own. Gives the decoded JSON of the answer; undefined when it is none.
   */
  ask(skill: string, body?: SkillBody): Promise<unknown>;
  /**
   * Shows a skill's answer as it grows, in the row of this request, and gives all of it. The body is that of `ask`.
   * Where the answer is no Markdown, `read` turns what has come so far into Markdown or a card; as long as it gives an
   * empty text, the progress stays.
   */
  showAnswer(
    skill: string,
    body?: SkillBody,
    read?: (answer: string) => string | MessageContent,
    parts?: Pick<MarkdownAnswer, 'holds' | 'itemIds' | 'suggestions'>,
  ): Promise<string>;

  /** Shows what is being done until the answer takes its place. `key` is one of `progressTextFor`. */
  showProgress(key: string, text?: string): void;
  addAssistantText(text: string): void;
  addMarkdownMessage(markdown: string): void;
  /** Adds a row of its own, which no later answer replaces. */
  addCard(content: MessageContent): void;
  addNavigationLink(label: string, link: AnswerLink): void;
  /** Remembers an answer, so that a later question can refer to it. */
  recordQueryResult(text: string, title: string, result?: QueryResult): void;
}

export interface QueryResult {
  readonly relatedIds?: readonly string[];
  readonly targetEntityType?: string;
  readonly data?: Readonly<Record<string, unknown>>;
}

/**
 * Answers one kind of request. What it throws is shown in the row of this request, with 重试, and the next one goes on.
 */
export type ActionHandler = (request: ActionRequest) => Promise<void>;
