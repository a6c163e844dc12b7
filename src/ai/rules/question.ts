import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { meantText } from '../words/meant_text.ts';
import { sentObjects } from './sent_data.ts';

export interface Question {
  /** The question as it was typed. */
  readonly typed: string;
  /** The question without blanks, and with the characters that were meant. */
  readonly text: string;
  /** What the user's clock shows. */
  readonly now: DateTime;
  /** What the user has asked before, oldest first. */
  readonly earlier: readonly string[];
}

/** Reads the question that the app sends. Null without a time: nobody would know what 今天 means. */
export function readQuestion(body: JsonObject): Question | null {
  const now = DateTime.parse(String(body.localTime).slice(0, 19));
  const input = body.currentInput ?? body.content ?? body.inputText;
  if (!now || typeof input !== 'string') return null;
  // The text of a note comes with this heading.
  const text = input.replace(/^【当前输入】\n/, '');
  const earlier = sentObjects(body.recentTurns)
    .filter(({ role }) => role === 'user')
    .map(({ content }) => meantText(textForm(content) ?? ''));
  return { typed: text, text: meantText(text), now, earlier };
}
