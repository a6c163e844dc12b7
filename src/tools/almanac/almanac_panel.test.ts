/*
 * Checks how a full panel shares its height between activity rows, the table and the gods.
 */
import { expect, test } from 'vitest';
import { panelRows } from './almanac_panel.ts';

const many = Array.from({ length: 40 }, (_, index) => `${index}`);

test.each([
  ['low', 340, false, 1, 1, 200, false],
  ['high enough for the gods', 616, false, 3, 2, 374, true],
  ['as high, with a festival', 616, true, 3, 2, 350, false],
])('a full panel that is %s', (_, height, hasBadges, yi, ji, tableHeight, hasGods) => {
  // At 616 without badges, 514 pixels are available; the budget stops at five rows, and the table
  // gets 374, above the 364 that the gods need. Badges take 24 more, which leaves 350.
  const rows = panelRows(
    {
      ...{ layout: 'full', size: 'extraLarge', yi: many, ji: many, hasBadges },
      ...{ showHeader: false, showMetadata: true, showGods: true },
    },
    { width: 344, height, overflowMarker: true, measure: () => 30 },
  );
  expect([rows.yi.length, rows.ji.length, rows.tableHeight, rows.hasGods]).toEqual([
    yi,
    ji,
    tableHeight,
    hasGods,
  ]);
});
