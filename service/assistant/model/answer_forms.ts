import { isJsonObject, type JsonObject } from '../../../src/base/text/json_object.ts';
import { parseInteger } from '../../../src/base/text/stored_values.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';

/** What an answer has to be like: `schema` tells the model, and `read` checks what came. */
export interface Form<Value = unknown> {
  readonly schema: object;
  readonly isOptional?: boolean;
  /** Fails with a `WrongForm`. */
  read(value: unknown): Value;
}

/** An answer that is not as it should be. The message is for the model, which may try again. */
export class WrongForm extends Error {}

export const text: Form<string> = {
  schema: { type: 'string' },
  read(value) {
    if (typeof value !== 'string' || value.trim() === '') throw wrong('一段文字', value);
    return value.trim();
  },
};

export const date: Form<string> = {
  schema: { type: 'string', description: 'yyyy-MM-dd' },
  read(value) {
    const key = String(value).slice(0, 10);
    // 30 February would be read as another day.
    if (DateTime.parse(key)?.formatDateKey() !== key) throw wrong('真实存在的日期 yyyy-MM-dd', value);
    return key;
  },
};

/** A day, with or without a time. */
export const moment: Form<string> = {
  schema: { type: 'string', description: 'yyyy-MM-dd 或 yyyy-MM-ddTHH:mm' },
  read(value) {
    const [, day = '', time = ''] = /^(\S{10})(?:[T ](\d\d:\d\d))?/.exec(String(value)) ?? [];
    const written = time ? `${date.read(day)}T${time}` : date.read(day);
    if (!DateTime.parse(written)) throw wrong('真实存在的时间', value);
    return written;
  },
};

export const integer: Form<number> = {
  schema: { type: 'integer' },
  read(value) {
    const number = parseInteger(value);
    if (number === null) throw wrong('整数', value);
    return number;
  },
};

export const flag: Form<boolean> = {
  schema: { type: 'boolean' },
  read: value => value === true || value === 'true',
};

/** An object with any fields, which whoever gets it has to check. */
export const anyFields: Form<JsonObject> = {
  schema: { type: 'object' },
  read(value) {
    if (!isJsonObject(value)) throw wrong('对象', value);
    return value;
  },
};

export function oneOf<Word extends string>(words: readonly Word[]): Form<Word> {
  return {
    schema: { type: 'string', enum: words },
    read(value) {
      const word = words.find(known => known === value);
      if (!word) throw wrong(words.join('、'), value);
      return word;
    },
  };
}

export function optional<Value>(form: Form<Value>): Form<Value | undefined> {
  return {
    schema: form.schema,
    isOptional: true,
    read: value => (value === undefined || value === null || value === '' ? undefined : form.read(value)),
  };
}

export function listOf<Value>(form: Form<Value>, most = 20): Form<readonly Value[]> {
  return {
    schema: { type: 'array', items: form.schema },
    read(value) {
      if (!Array.isArray(value)) throw wrong('列表', value);
      return value.slice(0, most).map(form.read);
    },
  };
}

export type Values<Fields> = {
  readonly [Name in keyof Fields]: Fields[Name] extends Form<infer Value> ? Value : never;
};

/** An object with these fields. What else it holds is left out. */
export function record<Fields extends Readonly<Record<string, Form>>>(fields: Fields): Form<Values<Fields>> {
  const entries = Object.entries(fields);
  return {
    schema: {
      type: 'object',
      properties: Object.fromEntries(entries.map(([name, { schema }]) => [name, schema])),
      required: entries.filter(([, { isOptional }]) => !isOptional).map(([name]) => name),
    },
    read(value) {
      if (!isJsonObject(value)) throw wrong('对象', value);
      return Object.fromEntries(
        entries.map(([name, form]) => {
          try {
            return [name, form.read(value[name])];
          } catch (error) {
            throw error instanceof WrongForm ? new WrongForm(`${name}: ${error.message}`) : error;
          }
        }),
      ) as Values<Fields>;
    },
  };
}

function wrong(expected: string, value: unknown): WrongForm {
  return new WrongForm(`应为${expected}，不是 ${JSON.stringify(value)?.slice(0, 80)}`);
}
