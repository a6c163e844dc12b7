import type { AiChatSession } from './ai_chat_session.ts';
import type { ConversationMemory } from './conversation_memory.ts';
import type { AiChatMessage, MessageContent } from './messages.ts';

/**
 * A card of the conversation. What it knows, has done and lets the user choose lies in its message alone, so that it is the
 * same after it was out of sight or the panel was closed.
 */
export class ChatCard<Content extends MessageContent> {
  readonly memory: ConversationMemory;

  constructor(
    private readonly chat: AiChatSession,
    private readonly shown: AiChatMessage & { readonly content: Content },
  ) {
    this.memory = chat.memory;
  }

  /** What the card shows by now. */
  get content(): Content {
    return (this.message?.content as Content | undefined) ?? this.shown.content;
  }

  /** Whether the card is doing what was pressed: nothing else can be pressed meanwhile. */
  get isWorking(): boolean {
    return this.message?.isWorking ?? false;
  }

  change(changes: Partial<Content>): void {
    this.chat.updateMessage(this.shown.id, { content: { ...this.content, ...changes } });
  }

  /** Does one thing at a time, however often a button is pressed. */
  async run(work: () => Promise<void>): Promise<void> {
    if (this.isWorking) return;
    this.chat.updateMessage(this.shown.id, { isWorking: true });
    try {
      await work();
    } finally {
      this.chat.updateMessage(this.shown.id, { isWorking: false });
    }
  }

  /** Adds a message right below the card. */
  addMessage(content: MessageContent): void {
    // The conversation may have been cleared meanwhile.
    if (this.message) this.chat.insertMessage(content, { below: this.shown.id });
  }

  private get message(): AiChatMessage | undefined {
    return this.chat.messages.find(({ id }) => id === this.shown.id);
  }
}
