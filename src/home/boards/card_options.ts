import type { CardOptions } from '../../tools/clocks/clock_options.ts';

export type OptionsByCard = Readonly<Record<string, CardOptions>>;

/** Lets a card that gets another id keep its settings, unless there are some under the new id. */
export function copyOptionsIfMissing(options: OptionsByCard, oldId: string, newId: string): OptionsByCard {
  const isEmpty = (id: string) => Object.keys(options[id] ?? {}).length === 0;
  const own = options[oldId];
  return own && !isEmpty(oldId) && isEmpty(newId) ? { ...options, [newId]: own } : options;
}
