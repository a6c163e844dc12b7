import { expect, test } from 'vitest';
import { readWordLists } from '../../tests/words/law.ts';
import { lawsOfTexts } from '../../tests/words/laws_of_texts.ts';

test('titles and requests are read alike whatever their words are', async () => {
  const broken: string[] = [];
  for (const law of lawsOfTexts(readWordLists()))
    for (const { example } of await law.findBreaches()) broken.push(`${law.name}: ${example}`);
  expect(broken).toEqual([]);
});
