import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { parseNumberOrNumeral } from '../../calendar_core/typed_dates/numerals.ts';

const someNumber = String.raw`(?:\d{1,2}|十?[一二三四五六七八九]|十)`;
/** One period or several: 第三四节 are two. */
const periods = new RegExp(`第?(?<first>${someNumber})(?:[-~到至、和]?(?<last>${someNumber}))?节`);

interface Periods {
  readonly first: number;
  readonly last: number;
}

/**
 * Reads the periods that a text names; null when it names none. They are counted as in the term, where a break may have
 * a place before 第3节.
 */
export function periodsIn(text: string, ofTerm: readonly JsonObject[]): Periods | null {
  const said = numbersIn(text);
  const named = (number: number) =>
    ofTerm.find(({ name }) => numbersIn(textForm(name) ?? '')?.first === number);
  const placeOf = (number: number) => Number(named(number)?.index ?? number);
  return said && { first: placeOf(said.first), last: placeOf(said.last) };
}

function numbersIn(text: string): Periods | null {
  const { first, last = first } = periods.exec(text)?.groups ?? {};
  if (!first || !last) return null;
  return { first: parseNumberOrNumeral(first) ?? 0, last: parseNumberOrNumeral(last) ?? 0 };
}
