import type { DateTime } from '../../base/time/date_time.ts';
import type { AiChatMessage, MessageContent } from './messages.ts';
import type { Subject } from './private_items.ts';

/** What one press of 发送 or 重试 has begun. */
export interface ChatTurn {
  /** What the user's clock showed at that press. */
  readonly askedAt: DateTime;
  /** Aborted by 停止, 清空对话 or a change of account: nothing of this turn has any effect any more. */
  readonly signal: AbortSignal;
}

export interface MessagePlace extends Partial<Pick<AiChatMessage, 'pending' | 'subjects'>> {
  /** The message above. Without it the new one comes last. */
  readonly below?: number | null;
}

/** The conversation, as far as an answer writes into it. */
export interface MessageWriter {
  /** Adds a message and gives its id. */
  insertMessage(content: MessageContent, place?: MessagePlace): number;
  updateMessage(id: number, changes: Partial<AiChatMessage>): void;
  removeMessage(id: number): void;
}

interface AnswerPlace {
  /** The last row of the request before this one. */
  readonly below?: number | null;
  /** What an earlier try has left: its failure, which the next text replaces, and `half` an answer. */
  readonly failure?: number;
  readonly half?: number | null;
}

/** The rows of one request. A text takes the place of the one before it; cards have rows that stay. */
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

  /** The last row of this request: those of the next one begin below it. */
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

  /** Notes what the answer may speak of. Once one of these is locked, nothing of the answer is sent again. */
  addSubjects(subjects: readonly Subject[]): void {
    this.subjects.push(...subjects);
  }

  /** Ends the request, and removes a progress text that no answer has replaced. */
  end(): void {
    if (this.turn.signal.aborted || !this.isProgress || this.row === null) return;
    this.list.removeMessage(this.row);
    this.row = null;
  }

  /** Ends the request with this text; what has come of the answer stays. Gives the rows that another try takes over. */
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
