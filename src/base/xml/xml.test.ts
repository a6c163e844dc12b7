/*
 * Writes documents with `xmlTag` and `xmlText`, reads them back through `xmlElements`, and checks
 * that malformed ones throw.
 */
import { expect, test } from 'vitest';
import { xmlTag, xmlText } from './write_xml.ts';
import { xmlElements } from './xml_elements.ts';

test('texts come back from a document, without what none may hold', () => {
  // With over 20,000 characters the text is longer than one slice of 16,384, so it must survive
  // being cut between two parser writes.
  const text = `${'长'.repeat(20_000)}\r\n\t<a b="c">&amp;'\u{1f600}`;
  const item = xmlTag(
    'd:item',
    { 'd:name': '"甲"' },
    xmlText(`\u000b${text}\ud800`),
    '<![CDATA[<b>]]>',
    '<b>1</b>',
  );
  const found = [...xmlElements(xmlTag('all', {}, '<item/>', item), 'item')];
  expect(found.map(({ text: written }) => written)).toEqual(['', `${text}<b>1`]);
  expect([found[1]?.attribute('name'), found[1]?.elements('b')[0]?.text]).toEqual(['"甲"', '1']);
});

test.each(['', '<a>', '<a></b>', '<a>&b;</a>', '<a/><a/>'])('%j is no document', document => {
  expect(() => [...xmlElements(document, 'a')]).toThrow('内容格式不正确');
});
