import { parseNumberOrNumeral } from '../../calendar_core/typed_dates/numerals.ts';

/** Words that count in a list: 第二个, 最后一条, 头一个. */
const ordinal =
  /第(?<place>[一二三四五六七八九十]+|\d+)(?![方次人名])[个条项场节件]?|(?<last>最后一?[个条项场节])|头一?个/;

/** Finds the words that count in a list. `in` gives the item that they mean. Null without such words. */
export function readOrdinal(
  text: string,
): { readonly words: string; readonly in: <Item>(items: readonly Item[]) => Item | undefined } | null {
  const found = ordinal.exec(text);
  if (!found) return null;
  const { place = '一', last } = found.groups ?? {};
  return { words: found[0], in: items => items.at(last ? -1 : (parseNumberOrNumeral(place) ?? 0) - 1) };
}
