import type { DateTime } from '../../base/time/date_time.ts';
import type { AiChatMessage, MessageContent } from './messages.ts';
import type { Subject } from './private_items.ts';

/** What one press of 发送 or 重试 has begun. */
export interface ChatTurn {
  /** What the user's clock showed then. */
  readonly askedAt: DateTime;
  /** Ends with 停止, 清空对话 and the account: nothing of this turn has any effect any more. */
  readonly signal: AbortSignal;
}

export interface MessagePlace extends Partial<Pick<AiChatMessage, 'pending' | 'subjects'>> {
  /** Without it the message comes last. */
  readonly below?: number | null;
}

/** The conversation, as far as an answer writes into it. */
export interface MessageWriter {
  /** Gives its id. */
  insertMessage(content: MessageContent, place?: MessagePlace): number;
  updateMessage(id: number, changes: Partial<AiChatMessage>): void;
  removeMessage(id: number): void;
}

interface AnswerPlace {
  /** The row above, that of another request. */
  readonly below?: number | null;
  /** Of an earlier try: its failure, which the next text replaces, and half an answer that it has left. */
  readonly failure?: number;
  readonly half?: number | null;
}

/** The rows of one request. What it says takes the place of what it said before; cards have rows that stay. */
export class AnswerRows {
  private row: number | null;
  private lastRow: number | null;
  private isProgress: boolean;
  private half: number | null;
  private readonly subjects: Subject[] = [];

  constructor(
    private readonly list: MessageWriter,
    readonly turn: ChatTurn,
    { below = null, failure, half = null }: AnswerPlace = {},
  ) {
    this.row = failure ?? null;
    this.lastRow = this.row ?? below;
    this.isProgress = failure !== undefined;
    this.half = half;
  }

  /** Whoever answers the next request begins below it. */
  get last(): number | null {
    return this.lastRow;
  }

  showProgress(text: string): void {
    if (this.turn.signal.aborted) return;
    this.write({ kind: 'text', text }, true);
    this.isProgress = true;
  }

  show(content: MessageContent, pending = false): void {
    if (this.turn.signal.aborted) return;
    this.dropHalf();
    this.write(content, pending);
    this.isProgress = false;
  }

  addRow(content: MessageContent): void {
    if (this.turn.signal.aborted) return;
    if (!this.isProgress) this.row = null;
    this.show(content);
    this.row = null;
  }

  /** Once one of them is locked, nothing of the answer is sent again. */
  addSubjects(subjects: readonly Subject[]): void {
    this.subjects.push(...subjects);
  }

  /** The request is done, and had nothing more to say. */
  end(): void {
    if (this.turn.signal.aborted || !this.isProgress || this.row === null) return;
    this.list.removeMessage(this.row);
    this.row = null;
  }

  /** What has come stays. Gives where another try goes on. */
  breakOff(text: string, canRetry: boolean): { readonly failure: number; readonly half: number | null } {
    if (this.row !== null && !this.isProgress) {
      this.list.updateMessage(this.row, { pending: false });
      this.half = this.row;
      this.row = null;
    }
    this.isProgress = false;
    return { failure: this.write({ kind: 'text', text, canRetry }, false), half: this.half };
  }

  private write(content: MessageContent, pending: boolean): number {
    if (this.row === null) {
      const { subjects, lastRow: below } = this;
      this.row = this.list.insertMessage(content, { pending, below, subjects });
      this.lastRow = this.row;
    } else this.list.updateMessage(this.row, { content, pending });
    return this.row;
  }

  private dropHalf(): void {
    if (this.half !== null) this.list.removeMessage(this.half);
    this.half = null;
  }
}
