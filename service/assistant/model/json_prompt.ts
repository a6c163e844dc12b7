import type { JsonObject } from '../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../src/base/time/date_time.ts';
import type { Form } from './answer_forms.ts';
import type { ShortIds } from './brief_data.ts';

/** The request that a model answers. */
export interface Asked {
  readonly now: DateTime;
  readonly body: JsonObject;
  /** Short ids that stand in place of the real ones. */
  readonly ids: ShortIds;
}

/** What a model is told beside the question and what was said before. Nothing else of a request reaches it. */
export type ReadData = (asked: Asked) => JsonObject;

export interface JsonPrompt {
  readonly task: string;
  readonly schema: object;
  readonly data?: ReadData | undefined;
  /** Turns the answer into the form that the app expects. Fails with a `WrongForm`. */
  read(answer: unknown, asked: Asked): unknown;
}

export function jsonPrompt<Value>(
  task: string,
  form: Form<Value>,
  answerOf: (value: Value, asked: Asked) => unknown = value => value,
  data?: ReadData,
): JsonPrompt {
  return { task, schema: form.schema, data, read: (answer, asked) => answerOf(form.read(answer), asked) };
}
