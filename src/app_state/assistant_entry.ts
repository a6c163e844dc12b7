import type { ValueNotifier } from '../base/change/change_notifier.ts';
import type { AssistantAbilities } from '../platform/assistant.ts';
import { ServiceKey } from './services.ts';

export interface AssistantRequest {
  /** On a wide window Corvi助手 opens at this control. */
  readonly anchor?: {
    getBoundingClientRect(): {
      readonly left: number;
      readonly top: number;
      readonly right: number;
      readonly bottom: number;
    };
  };
  /** Stands in its field, below what is being written there, for the user to send. */
  readonly text?: string;
}

/** A finger that rests on the button of Corvi助手 and lets go when all is said. */
export interface HeldPress {
  /** Letting go there sends nothing. */
  readonly isInCancelZone: ValueNotifier<boolean>;
  readonly outcome: Promise<'sent' | 'canceled'>;
}

/** The way to Corvi助手, from wherever there is one. */
export interface AssistantEntry {
  /** The service may switch it off: then nothing leads there. */
  readonly isOffered: ValueNotifier<boolean>;
  /** What needs a language model, or somebody who reads pictures or listens, is offered with one. Nothing until it is known. */
  readonly abilities: ValueNotifier<AssistantAbilities>;
  /** For whatever offers such a thing, when it comes into sight. */
  lookForAbilities(): void;
  /** One that is open already only takes the text. The home page shows it: without one there is none. */
  showAIPopover: (request?: AssistantRequest) => void;
  /** Listens as long as the finger rests, and asks what was said. */
  speakWhileHeld: (press: HeldPress) => void;
}

export const assistantEntryKey = new ServiceKey<AssistantEntry>('assistantEntry');
