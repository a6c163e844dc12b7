import { describeTodayForAi } from '../../ai_client/describe_today.ts';
import { extractJsonBlock } from '../../ai_client/extract_json_block.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import type { SkillBody, Skills } from '../../ai_client/skills.ts';
import type { Services } from '../../app_state/services.ts';
import { progressTextFor } from '../routing/progress_texts.ts';
import type { ActionRequest, IntentRecord, QueryResult } from './action_request.ts';
import type { AnswerRows } from './answer_rows.ts';
import { contextualInput } from './contextual_input.ts';
import type { ConversationMemory } from './conversation_memory.ts';
import type { AnswerLink, MarkdownAnswer, MessageContent } from './messages.ts';
import { cutText } from './recent_turns.ts';
import type { RequestContext } from './request_context.ts';

interface RequestNeeds {
  readonly services: Services;
  readonly skills: Skills;
  readonly memory: ConversationMemory;
  readonly rows: AnswerRows;
  readonly intent: IntentRecord;
  readonly question: string;
  readonly context: RequestContext;
}

const longestMemory = 220;

export class ChatRequest implements ActionRequest {
  constructor(private readonly needs: RequestNeeds) {}

  get intent() {
    return this.needs.intent;
  }

  get question() {
    return this.needs.question;
  }

  get context() {
    return this.needs.context;
  }

  get services() {
    return this.needs.services;
  }

  get askedAt() {
    return this.needs.rows.turn.askedAt;
  }

  get signal() {
    return this.needs.rows.turn.signal;
  }

  get memory() {
    return this.needs.memory;
  }

  async ask(skill: string, body: SkillBody = {}): Promise<unknown> {
    const sent = this.bodyOf(body);
    const answer = await this.needs.skills.request(skill, sent, this.signal);
    try {
      return JSON.parse(extractJsonBlock(answer));
    } catch {
      return undefined;
    }
  }

  async showAnswer(
    skill: string,
    body: SkillBody = {},
    read?: (answer: string) => string | MessageContent,
    parts: Pick<MarkdownAnswer, 'holds' | 'itemIds' | 'suggestions'> = {},
  ): Promise<string> {
    let answer = '';
    let shown: string | MessageContent = '';
    const show = (pending: boolean) => {
      if (typeof shown !== 'string') this.needs.rows.show(shown, pending);
      else if (shown.trim() !== '')
        this.needs.rows.show({ kind: 'markdown', markdown: shown, ...parts }, pending);
    };
    for await (const piece of this.needs.skills.stream(skill, this.bodyOf(body), this.signal)) {
      answer += piece;
      const next = read ? read(answer) : answer;
      if (next === shown) continue;
      shown = next;
      show(true);
    }
    // Nobody would know what an empty row means. To a `read`, however, an empty line says that there is nothing.
    if ((read ? answer : answer.trim()) === '') throw new SkillError('refused');
    show(false);
    return answer;
  }

  showProgress(key: string, text = progressTextFor(key)): void {
    this.needs.rows.showProgress(text);
  }

  addAssistantText(text: string): void {
    this.needs.rows.show({ kind: 'text', text });
  }

  addMarkdownMessage(markdown: string): void {
    this.needs.rows.show({ kind: 'markdown', markdown });
  }

  addCard(content: MessageContent): void {
    this.needs.rows.addRow(content);
  }

  addNavigationLink(text: string, link: AnswerLink): void {
    this.needs.rows.addRow({ kind: 'navLink', text, link });
  }

  recordQueryResult(text: string, title: string, result: QueryResult = {}): void {
    const { relatedIds = [], targetEntityType: type = '' } = result;
    this.needs.rows.addSubjects(relatedIds.map(id => ({ type, id })));
    const preview = cutText(text, longestMemory);
    if (preview === '' || this.signal.aborted) return;
    const { sentSubjects: subjects } = this.context;
    this.needs.memory.addToolResult({
      ...{ preview, title, subjects, sourceAction: this.intent.action },
      ...result,
    });
  }

  private bodyOf(body: SkillBody): SkillBody {
    const { sentSubjects } = this.context;
    this.needs.rows.addSubjects(sentSubjects);
    return {
      localTime: describeTodayForAi(this.askedAt),
      ...contextualInput(this.question, this.context),
      ...body,
    };
  }
}
