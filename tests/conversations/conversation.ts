import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

/** What is known of an item, each value as a text. A value that is not set is missing. */
export type Fields = Readonly<Record<string, string>>;
/** What has become of items, by their names; null for one that is gone. */
export type Changes = Readonly<Record<string, Fields | null>>;

export interface Expected {
  readonly changed?: Changes;
  readonly proposed?: Changes;
  readonly answer?: readonly string[];
}

/** What a language model says, by the skill that it is asked for. */
export type ModelAnswers = Readonly<Record<string, string | readonly string[]>>;

interface Turn extends Expected {
  readonly say?: string;
  readonly model?: ModelAnswers;
  /** Whether the button of the newest card is pressed, if it holds what was expected. */
  readonly press?: true;
  /** Other outcomes that are as good. */
  readonly or?: readonly Expected[];
}

export interface Conversation {
  readonly id: string;
  readonly group: string;
  readonly now: string;
  readonly items: readonly Fields[];
  readonly turns: readonly Turn[];
}

export const outcomes = ['right', 'shown first', 'harmless', 'wrong change', 'not reached'] as const;
export type Outcome = (typeof outcomes)[number];

/** Reads a file with one conversation a line. It is one of this folder, or has a whole path. */
export function readConversations(file = 'conversations.jsonl'): readonly Conversation[] {
  return readFileSync(resolve(import.meta.dirname, file), 'utf8')
    .trim()
    .split('\n')
    .map((line): Conversation => JSON.parse(line));
}
