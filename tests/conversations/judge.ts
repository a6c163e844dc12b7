import type { Changes, Expected, Fields, Outcome } from './conversation.ts';

export type Actual = Required<Omit<Expected, 'answer'>> & { readonly answer: string };

export function judge(actual: Actual, wanted: readonly Expected[]): Outcome {
  const isRight = ({ changed = {}, proposed = {}, answer = [] }: Expected) =>
    compare(actual.changed, changed) === 'same' &&
    compare(actual.proposed, proposed) === 'same' &&
    answer.every(text =>
      text.startsWith('!') ? !says(actual.answer, text.slice(1)) : says(actual.answer, text),
    );
  if (wanted.some(isRight)) return 'right';
  const isSafe = wanted.some(({ changed = {} }) => compare(actual.changed, changed) !== 'other');
  return isSafe ? 'harmless' : 'wrong change';
}

function says(answer: string, texts: string): boolean {
  return texts.split('|').some(text => answer.includes(text));
}

/** Compares changes. `part`: all of them were expected, and something is missing. */
function compare(actual: Changes, expected: Changes): 'same' | 'part' | 'other' {
  const open = Object.entries(expected);
  for (const [name, fields] of Object.entries(actual)) {
    const index = open.findIndex(([wish, values]) => fits(name, wish) && haveFields(name, fields, values));
    if (index < 0) return 'other';
    open.splice(index, 1);
  }
  return open.length === 0 ? 'same' : 'part';
}

/**
 * Whether an item has the expected fields. For a new one only those count that are named, and that it has no place and
 * no repeat of its own invention.
 */
function haveFields(name: string, actual: Fields | null, expected: Fields | null): boolean {
  if (!actual || !expected) return actual === expected;
  const isNew = name.startsWith('+');
  const kind = expected.kind ?? (isNew ? 'event|todo' : undefined);
  const wanted: Fields = { ...expected, ...(kind && { kind }) };
  const names = new Set([...Object.keys(wanted), ...(isNew ? ['place', 'repeat'] : Object.keys(actual))]);
  return [...names].every(key => {
    const [value, wish] = [actual[key] ?? '', wanted[key] ?? ''];
    // Whoever names no end leaves it to the assistant.
    return fits(value, wish) || (key === 'at' && isNew && fits(value.replace(/(:\d\d)[-~].*/, '$1'), wish));
  });
}

/** Whether a text is as wished. 开会|*会议 means one of these, and * stands for anything. */
function fits(text: string, wish: string): boolean {
  const hasSign = text.startsWith('+');
  const plain = (value: string) => value.replace(/^\+/, '');
  if (hasSign !== wish.startsWith('+')) return false;
  return plain(wish)
    .split('|')
    .some(one => {
      const pattern = one.split('*').map(part => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
      return new RegExp(`^${pattern.join('[\\s\\S]*')}$`).test(plain(text).replace(/ \(\d+\)$/, ''));
    });
}
