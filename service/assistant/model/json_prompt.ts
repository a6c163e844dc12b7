import type { JsonObject } from '../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../src/base/time/date_time.ts';
import type { Form } from './answer_forms.ts';

/** The request that a model answers. */
export interface Asked {
  readonly now: DateTime;
  readonly body: JsonObject;
}

export interface JsonPrompt {
  readonly task: string;
  readonly schema: object;
  /** In the form that the app expects. Fails with a `WrongForm`. */
  read(answer: unknown, asked: Asked): unknown;
}

export function jsonPrompt<Value>(
  task: string,
  form: Form<Value>,
  answerOf: (value: Value, asked: Asked) => unknown = value => value,
): JsonPrompt {
  return { task, schema: form.schema, read: (answer, asked) => answerOf(form.read(answer), asked) };
}
