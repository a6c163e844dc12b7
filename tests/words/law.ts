import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** What must hold whichever of its words is typed or said. */
export interface Law {
  readonly name: string;
  readonly words: readonly string[];
  /** One for each word with which it does not hold. */
  findBreaches(): readonly Breach[] | Promise<readonly Breach[]>;
}

export interface Breach {
  readonly example: string;
  /** What those of one cause have in common. */
  readonly shared: string;
}

export interface WordLists {
  readonly words: readonly string[];
  readonly names: readonly string[];
  /** 洗衣服: what stands in titles. */
  readonly deeds: readonly string[];
  readonly expenses: readonly string[];
}

/** One word a line; what stands behind a tab is about the word. */
export function readWordLists(folder = import.meta.dirname): WordLists {
  const read = (name: string) =>
    readFileSync(join(folder, `${name}.txt`), 'utf8')
      .split('\n')
      .flatMap(line => line.split('\t')[0] || []);
  return { words: read('words'), names: read('names'), deeds: read('deeds'), expenses: read('expenses') };
}
