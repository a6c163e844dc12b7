import { compareTexts } from './compare_texts.ts';
import { isJsonObject } from './json_object.ts';

/** A JSON text that is the same for equal values, in whatever order their keys were written. */
export function canonicalJson(value: unknown): string {
  return JSON.stringify(value, (_, part: unknown) =>
    isJsonObject(part)
      ? Object.fromEntries(Object.entries(part).sort(([one], [other]) => compareTexts(one, other)))
      : part,
  );
}
