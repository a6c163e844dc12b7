import { SkillError } from '../../ai_client/skill_error.ts';
import type { SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import { ChangeNotifier, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { PickedFile } from '../../platform/files.ts';
import { progressTextFor } from '../routing/progress_texts.ts';
import { AnswerRows, type ChatTurn, type MessagePlace, type MessageWriter } from './answer_rows.ts';
import { ConversationMemory } from './conversation_memory.ts';
import type { AiChatMessage, MessageContent } from './messages.ts';

/** Work that writes what it finds into its rows, and throws what went wrong. */
export type Answerer = (rows: AnswerRows) => Promise<void>;

interface SessionNeeds {
  readonly clock: Clock;
  /** Finds out what a question is about, and answers it. */
  answer(input: string, rows: AnswerRows): Promise<void>;
  /** Gives what these messages ask together; null when they ask nothing. Without it, only typed text is understood. */
  readInput?(sent: readonly number[], rows: AnswerRows): Promise<string | null>;
}

interface FailedAnswer {
  readonly answer: Answerer;
  readonly half: number | null;
}

/** The conversation with the assistant. It goes on while nobody looks, and ends with the app. */
export class AiChatSession implements MessageWriter {
  readonly changes = new ChangeNotifier();
  /** What the user is writing, also while the panel is closed. */
  readonly inputText = new ValueNotifier('');
  /** Pictures that the next question takes along. */
  readonly attachments = new ValueNotifier<readonly PickedFile[]>([]);
  /**
   * What this conversation was about. After 清空对话 there is a new one: what is still being stored does not belong to it.
   */
  memory: ConversationMemory;
  private list: readonly AiChatMessage[] = [];
  private lastId = 0;
  private turn: AbortController | null = null;
  /** The rows that the turn is writing. */
  private rows: AnswerRows | null = null;
  private readonly failed = new Map<number, FailedAnswer>();

  constructor(private readonly needs: SessionNeeds) {
    this.memory = new ConversationMemory(needs.clock);
  }

  /** The rows. Each change gives a new list, in which unchanged rows are the same objects. */
  get messages(): readonly AiChatMessage[] {
    return this.list;
  }

  get busy(): boolean {
    return this.turn !== null;
  }

  /** Asks a question; resolves when the answer has ended. Does nothing while another one is under way. */
  async submit(text: string): Promise<void> {
    const question = text.trim();
    if (this.busy || (question === '' && this.attachments.value.length === 0)) return;
    await this.send(question === '' ? [] : [{ kind: 'text', text: question }]);
  }

  /** Asks what was said, as a question of its own that waits for the answer under way. */
  async say(recording: SpeechRecording): Promise<void> {
    await this.send([{ kind: 'voice', recording }]);
  }

  /** Answers what the user has asked for without a word, such as by a button of an answer. */
  async perform(answer: Answerer, askedAt = this.needs.clock.now): Promise<void> {
    if (this.busy) return;
    await this.runTurn(turn => this.answerInto(new AnswerRows(this, turn), answer), askedAt);
  }

  /** Repeats the one request that this message says has failed. */
  async retry({ id }: Pick<AiChatMessage, 'id'>): Promise<void> {
    const failed = this.failed.get(id);
    if (this.busy || !failed) return;
    this.failed.delete(id);
    await this.runTurn(turn =>
      this.answerInto(new AnswerRows(this, turn, { failure: id, half: failed.half }), failed.answer),
    );
  }

  stop(): void {
    if (!this.busy) return;
    this.rows?.breakOff(progressTextFor('stop'), false);
    this.endTurn();
  }

  clear(): void {
    this.endTurn();
    this.failed.clear();
    this.memory = new ConversationMemory(this.needs.clock);
    this.list = [];
    this.inputText.value = '';
    this.attachments.value = [];
    this.changes.notify();
  }

  /** Answers one request of a turn. When it fails, its rows say so, and the other requests go on. */
  async answerInto(rows: AnswerRows, answer: Answerer): Promise<void> {
    const { signal } = rows.turn;
    if (signal.aborted) return;
    this.rows = rows;
    try {
      await answer(rows);
      rows.end();
    } catch (error) {
      if (signal.aborted) return;
      const { failure, half } = rows.breakOff(failureText(error), true);
      this.failed.set(failure, { answer, half });
    }
  }

  insertMessage(content: MessageContent, place: MessagePlace = {}): number {
    return this.add(content, place);
  }

  updateMessage(id: number, changes: Partial<AiChatMessage>): void {
    this.list = this.list.map(message => (message.id === id ? { ...message, ...changes } : message));
    this.changes.notify();
  }

  removeMessage(id: number): void {
    this.list = this.list.filter(message => message.id !== id);
    this.changes.notify();
  }

  private async send(words: readonly MessageContent[]): Promise<void> {
    const pictures = this.attachments.value.map(picture => ({ kind: 'image', picture }) as const);
    this.attachments.value = [];
    const askedAt = this.needs.clock.now;
    const sent = [...pictures, ...words].map(content =>
      this.add(content, { isUser: true, pending: content.kind !== 'text' }),
    );
    while (this.busy) await this.untilFree();
    // The conversation may have been cleared meanwhile.
    if (!this.list.some(({ id }) => id === sent[0])) return;
    await this.perform(async rows => {
      const [only] = words;
      const isTyped = sent.length === 1 && only?.kind === 'text';
      const question = isTyped ? only.text : await this.needs.readInput?.(sent, rows);
      if (question) await this.needs.answer(question, rows);
    }, askedAt);
  }

  /** Listeners are called in order, so the question that has waited longest comes next. */
  private untilFree(): Promise<void> {
    return new Promise(resolve => {
      const end = this.changes.listen(() => {
        if (this.busy) return;
        end();
        resolve();
      });
    });
  }

  private add(
    content: MessageContent,
    {
      isUser = false,
      pending = false,
      below = null,
      subjects = [],
    }: MessagePlace & { readonly isUser?: boolean } = {},
  ): number {
    const id = ++this.lastId;
    const above = this.list.findIndex(message => message.id === below);
    const index = above < 0 ? this.list.length : above + 1;
    const message = { id, isUser, pending, content, subjects, createdAt: this.needs.clock.now };
    this.list = this.list.toSpliced(index, 0, message);
    this.changes.notify();
    return id;
  }

  private async runTurn(
    work: (turn: ChatTurn) => Promise<void>,
    askedAt = this.needs.clock.now,
  ): Promise<void> {
    const turn = new AbortController();
    this.turn = turn;
    this.changes.notify();
    await work({ askedAt, signal: turn.signal });
    // After 停止 another turn may be under way.
    if (this.turn === turn) this.endTurn();
  }

  private endTurn(): void {
    const { turn } = this;
    this.turn = null;
    this.rows = null;
    turn?.abort();
    this.changes.notify();
  }
}

function failureText(error: unknown): string {
  if (error instanceof SkillError) return error.message;
  // The message of an error may quote what was asked or answered, which no log may hold.
  if (error instanceof Error) console.error('[AiChatSession]', error.stack?.replace(error.message, ''));
  return new SkillError('refused').message;
}
