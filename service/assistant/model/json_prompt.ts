import type { DateTime } from '../../../src/base/time/date_time.ts';
import type { Form } from './answer_forms.ts';

export interface JsonPrompt {
  readonly task: string;
  readonly schema: object;
  /** In the form that the app expects. Fails with a `WrongForm`. */
  read(answer: unknown, now: DateTime): unknown;
}

export function jsonPrompt<Value>(
  task: string,
  form: Form<Value>,
  answerOf: (value: Value, now: DateTime) => unknown = value => value,
): JsonPrompt {
  return { task, schema: form.schema, read: (answer, now) => answerOf(form.read(answer), now) };
}
