import { isJsonObject, type JsonObject } from '../../src/base/text/json_object.ts';

/** Each spoils an answer as a language model may do it. */
export const skillSpoilers = {
  /** Drafts with the id of something that the user has. */
  own_id: (answer, id) => changeObjects(answer, object => [{ ...object, ...('title' in object && { id }) }]),

  /** Each id twice, and one that nobody has sent. */
  unknown_id: (answer, id) =>
    typeof answer === 'string'
      ? `${answer}${answer}${JSON.stringify({ id })}\n`
      : changeObjects(answer, object => [
          Array.isArray(object.ids) ? { ...object, ids: [...object.ids, ...object.ids, id] } : object,
        ]),

  /** 30 February, an end before its start, and an empty title. */
  impossible: answer =>
    changeObjects(answer, object =>
      'start' in object
        ? [
            { ...object, start: '2027-02-30T10:00:00' },
            { ...object, end: '2020-01-01T10:00:00' },
            { ...object, title: '' },
          ]
        : [object],
    ),

  /** More than anybody has asked for, and numbers as texts. */
  unknown_fields: answer =>
    changeObjects(answer, object => [
      {
        ...Object.fromEntries(
          Object.entries(object).map(([name, value]) => [
            name,
            typeof value === 'number' ? String(value) : value,
          ]),
        ),
        mood: 'happy',
      },
    ]),
} satisfies Record<string, (answer: string | object, id: string) => unknown>;

export type SkillSpoiler = keyof typeof skillSpoilers;

/** Changes each object in an answer. In a list one may become several, elsewhere the first of them takes its place. */
function changeObjects(value: unknown, change: (object: JsonObject) => readonly JsonObject[]): unknown {
  if (Array.isArray(value)) {
    return value.flatMap(each => (isJsonObject(each) ? change(changeFields(each, change)) : [each]));
  }
  return isJsonObject(value) ? change(changeFields(value, change))[0] : value;
}

function changeFields(object: JsonObject, change: (object: JsonObject) => readonly JsonObject[]): JsonObject {
  return Object.fromEntries(
    Object.entries(object).map(([name, value]) => [name, changeObjects(value, change)]),
  );
}
