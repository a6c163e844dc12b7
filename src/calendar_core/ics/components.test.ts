/*
 * Feeds small calendar texts, intact and damaged, to the component reader and compares the results
 * in a compact notation. `outline` flattens a component to one string, so a table row shows
 * nesting and line ownership at once.
 */
import { expect, test } from 'vitest';
import { icsComponents, icsComponentText } from './components.ts';

/** Writes each component as "NAME(PART:line) line". */
function outline(text: string): string[] {
  // Only one level of parts shows up here; parts nested in a part would go unnoticed.
  return [...icsComponents(text)].map(({ name, lines, parts }) => {
    const inner = parts.map(part => `${part.name}:${part.lines.join()}`).join(' ');
    return `${name}(${inner}) ${lines.join()}`;
  });
}

test.each<[string, string, string[]]>([
  [
    'what is nested keeps its lines to itself',
    'begin:vevent\nA:1\nBEGIN:VALARM\nB:2\nEND:VALARM\nC:3\nend:vevent',
    ['VEVENT(VALARM:B:2) A:1,C:3'],
  ],
  [
    'a missing END costs nothing',
    'BEGIN:VEVENT\nA:1\nBEGIN:VALARM\nB:2\nBEGIN:VALARM\nB:3\nBEGIN:VEVENT\nA:4\nEND:VCALENDAR',
    ['VEVENT(VALARM:B:2 VALARM:B:3) A:1', 'VEVENT() A:4'],
  ],
  [
    'nor do too many',
    'BEGIN:VTODO\nX:0\nBEGIN:VEVENT\nEND:VALARM\nA:1\nEND:VTODO\nno property\nEND:VEVENT\nEND:VEVENT',
    ['VTODO() X:0', 'VEVENT() A:1,no property'],
  ],
  ['what breaks off is left out', 'BEGIN:VEVENT\nA:1\nEND:VEVENT\nBEGIN:VEVENT\nA:2', ['VEVENT() A:1']],
])('%s', (_, text, components) => {
  expect(outline(text)).toEqual(components);
});

test('a component is a text again', () => {
  // The round trip needs this layout: the component's own lines before its nested part, and CRLF
  // without a final break.
  const text =
    'BEGIN:VTIMEZONE\r\nTZID:Home\r\nBEGIN:STANDARD\r\nTZOFFSETTO:+0300\r\nEND:STANDARD\r\nEND:VTIMEZONE';
  expect([...icsComponents(text)].map(icsComponentText)).toEqual([text]);
});
