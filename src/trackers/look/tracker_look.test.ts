/*
 * Checks that templates can be told apart by their icons, and pins the fallback of the icon lookup
 * and one tag colour.
 */
import ShowChart from '@mui/icons-material/ShowChart';
import { expect, test } from 'vitest';
import { checkInTrackerTemplates, numericTrackerTemplates } from '../editor/tracker_templates.ts';
import { tagColorFor } from './tag_color.ts';
import { iconForCodePoint } from './tracker_icons.tsx';

test('each template has an icon of its own, and an unknown number shows a chart', () => {
  const templates = [...checkInTrackerTemplates, ...numericTrackerTemplates];
  // Two templates with the same icon would make the set smaller than the list.
  const icons = new Set(templates.map(({ iconCodePoint }) => iconForCodePoint(iconCodePoint)));
  expect([icons.size, icons.has(ShowChart)]).toEqual([templates.length, false]);
  expect(iconForCodePoint(0xe865)).toBe(ShowChart);
});

test('a tag has the same colour on each device', () => {
  expect(tagColorFor('abc')).toBe(0xffea8a25);
});
