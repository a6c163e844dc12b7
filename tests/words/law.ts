import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** A rule that must hold whichever of its words is typed or said. */
export interface Law {
  readonly name: string;
  readonly words: readonly string[];
  /** Gives one breach for each word with which the rule does not hold. */
  findBreaches(): readonly Breach[] | Promise<readonly Breach[]>;
}

export interface Breach {
  readonly example: string;
  /** What all breaches of one cause have in common. */
  readonly shared: string;
}

export interface WordLists {
  readonly words: readonly string[];
  readonly names: readonly string[];
  /** Things to do, such as 洗衣服, as they stand in titles. */
  readonly deeds: readonly string[];
  readonly expenses: readonly string[];
}

/** Reads lists with one word a line; what stands behind a tab is about the word. */
export function readWordLists(folder = import.meta.dirname): WordLists {
  const read = (name: string) =>
    readFileSync(join(folder, `${name}.txt`), 'utf8')
      .split('\n')
      .flatMap(line => line.split('\t')[0] || []);
  return { words: read('words'), names: read('names'), deeds: read('deeds'), expenses: read('expenses') };
}
