import type { ValueNotifier } from '../base/change/change_notifier.ts';
import type { AssistantAbilities } from '../platform/assistant.ts';
import { ServiceKey } from './services.ts';

export interface AssistantRequest {
  /** The pressed control, beside which Corvi助手 opens on a wide window. */
  readonly anchor?: {
    getBoundingClientRect(): {
      readonly left: number;
      readonly top: number;
      readonly right: number;
      readonly bottom: number;
    };
  };
  /** A text that is put into the input field, below what is being written there, for the user to send. */
  readonly text?: string;
}

/** A press on the button of Corvi助手 that lasts while the user speaks. */
export interface HeldPress {
  /** Whether the finger lies where letting go sends nothing. */
  readonly isInCancelZone: ValueNotifier<boolean>;
  readonly outcome: Promise<'sent' | 'canceled'>;
}

/** Opens Corvi助手, for all pages that have a button for it. */
export interface AssistantEntry {
  /** Whether there is a way to Corvi助手. The service may switch it off. */
  readonly isOffered: ValueNotifier<boolean>;
  /**
   * What the assistant can do here: use a language model, read pictures, listen. Pages offer such things only where it
   * can. Nothing until that is known.
   */
  readonly abilities: ValueNotifier<AssistantAbilities>;
  /** Finds out the abilities. Called by whatever depends on them when it comes into sight. */
  lookForAbilities(): void;
  /**
   * Opens the panel, or hands the text to one that is open. Does nothing before the home page is there, which shows the
   * panel.
   */
  showAIPopover: (request?: AssistantRequest) => void;
  /** Listens as long as the press lasts, and asks what was said. */
  speakWhileHeld: (press: HeldPress) => void;
}

export const assistantEntryKey = new ServiceKey<AssistantEntry>('assistantEntry');
