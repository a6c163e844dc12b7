/*
 * Checks how stored options and day labels turn into what the card shows, without drawing a card.
 */
import { expect, test } from 'vitest';
import { almanacBadges, almanacCardOptions } from './overview_almanac_card.ts';

test('a medium card shows the pillars only when asked', () => {
  expect(almanacCardOptions({}, 'large').showMetadata).toBe(true);
  // A string is no boolean, so it falls back to the default for medium.
  expect(almanacCardOptions({ metadata: 'yes' }, 'medium').showMetadata).toBe(false);
  expect(almanacCardOptions({ metadata: true, hours: false }, 'medium')).toMatchObject({
    showMetadata: true,
    showHours: false,
  });
});

test.each([
  ['清明', '清明节', ['清明']],
  ['清明', '寒食节', ['清明', '寒食节']],
  ['', '元旦', ['元旦']],
])('the badges of %s and %s', (solarTerm, holiday, names) => {
  // The cast allows a day with just these two fields.
  const day = { solarTerm, holiday } as Parameters<typeof almanacBadges>[0];
  expect(almanacBadges(day).map(({ name }) => name)).toEqual(names);
});
