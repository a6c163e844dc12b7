/*
 * Draws random note documents from a fixed seed and checks that they survive the way out of the
 * note format and back. HTML has to give back an equal document, while Markdown and plain text are
 * compared through linesOf, which drops what those forms do not keep. The documents depend on the
 * order in which someDocument and its helpers call pick, so one more call changes all that follow.
 */
import { expect, test } from 'vitest';
import { type DeltaDocument, type DeltaOperation, sanitizeNoteDelta } from './delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from './delta/delta_text.ts';
import { deltaToNoteHtml } from './delta/delta_to_html.ts';
import { noteHtmlToDelta } from './delta/html_to_delta.ts';
import { noteHtmlToPlainText } from './delta/html_to_text.ts';
import { noteHtmlToMarkdown } from './export/note_export.ts';
import { markdownToNoteHtml, plainTextToNoteHtml } from './import/markdown_to_note_html.ts';

/**
 * Many of these would turn into lists, headings, quotes or emphasis if the export wrote them bare.
 * The bar separates them, so no text can hold one.
 */
const texts = (
  '你好，世界。|注意：|a < b & c > d|<b>不是粗体</b>|&amp;|"引" \'号\'|# 号码|1. 一|2026) x|- 减|+ 加|> 引用|>> 箭头|---|===|' +
  '~~浪~~|*星*|_下_划_线_|`码`|[x] 项|a\\b| 前后有空格 |两  个|“全角”|😀|C #|//|x'
).split('|');

test('200 documents come back from HTML, Markdown and text', () => {
  const pick = chooser(20_260_301);
  for (let round = 0; round < 200; round++) {
    const document = someDocument(pick);
    const html = deltaToNoteHtml(document);
    const text = deltaToPlainTextWithImagePlaceholder(document);
    expect(noteHtmlToDelta(html)).toEqual(document);
    expect(noteHtmlToPlainText(html)).toBe(text);
    // Text knows no headings or lists, so just the words are compared. The expected side is read
    // from the bare text too, hence without marks for weight and slant.
    expect(linesOf(noteHtmlToDelta(plainTextToNoteHtml(text))).map(({ words }) => words)).toEqual(
      linesOf([{ insert: text }]).map(({ words }) => words),
    );
    const markdown = noteHtmlToMarkdown(html);
    // The Markdown is passed as the message, so a failure shows the text that was misread.
    expect(linesOf(noteHtmlToDelta(markdownToNoteHtml(markdown))), markdown).toEqual(linesOf(document));
  }
});

type Pick = <T>(...choices: readonly T[]) => T;

function chooser(seed: number): Pick {
  let state = seed;
  return (...choices) => {
    // Math.imul keeps the low 32 bits exact, where a plain product could exceed what a number
    // holds precisely. The unsigned shift prevents a negative state, and with it a negative index.
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return choices[Math.floor((state / 2 ** 32) * choices.length)] as (typeof choices)[number];
  };
}

function someDocument(pick: Pick): DeltaDocument {
  const operations: DeltaOperation[] = [];
  let level = -1;
  for (let line = pick(1, 3, 8); line > 0; line--) {
    const list = pick(undefined, 'bullet', 'ordered');
    // An item returns to level 0, stays, or goes one deeper, so no level is skipped on the way in.
    // After a line outside a list, level is -1, and the next line raises it to 0.
    level = list === undefined ? -1 : pick(0, level, level + 1);
    level = list === undefined ? -1 : Math.min(Math.max(level, 0), 8);
    for (let part = list === undefined ? pick(0, 1, 2, 4) : pick(1, 3); part > 0; part--) {
      operations.push(pick(true, true, true, false) ? someText(pick) : somePicture(pick));
    }
    // Level 0 becomes undefined here, so an outermost item carries no indent.
    const indent = list === undefined ? pick(undefined, 1, 8) : level || undefined;
    const header = list === undefined ? pick(undefined, undefined, 1, 2, 3) : undefined;
    const align = pick(undefined, undefined, 'center', 'right', 'justify');
    operations.push({ insert: '\n', attributes: { list, indent, header, align } });
  }
  return sanitizeNoteDelta(operations);
}

function someText(pick: Pick): DeltaOperation {
  return {
    insert: pick(...texts),
    attributes: {
      bold: pick(undefined, undefined, true),
      italic: pick(undefined, undefined, true),
      underline: pick(undefined, true),
      strike: pick(undefined, undefined, true),
      link: pick(undefined, undefined, undefined, 'https://a.com/x_y?b=1&c=(2)', 'mailto:a@b.com'),
      color: pick(undefined, '#ff0000'),
      background: pick(undefined, '#80FFEE00'),
      font: pick(undefined, 'Noto Serif'),
      size: pick(undefined, 1, 18, 200),
    },
  };
}

function somePicture(pick: Pick): DeltaOperation {
  return {
    insert: { image: 'https://a.com/图_1.png?a=1&b=2' },
    attributes: { 'image-alt': pick('', '一 "图"') },
  };
}

/** What every form keeps: each character with its weight and slant, and what kind of line it is on. */
function linesOf(document: DeltaDocument): readonly { readonly words: string; readonly kind: unknown }[] {
  const lines: { words: string; kind: unknown }[] = [];
  let words = '';
  for (const { insert, attributes = {} } of document) {
    const { bold, italic, link, header, list, indent } = attributes;
    if (typeof insert !== 'string') {
      words += JSON.stringify(insert) + String(attributes['image-alt'] ?? 'image');
      continue;
    }
    const marks = (bold === true ? 'b' : '') + (italic === true ? 'i' : '');
    for (const [index, part] of insert.split('\n').entries()) {
      // A delta keeps the format of a line on its break, so the kind comes from the operation that
      // holds the break. Empty lines are left out.
      if (index > 0 && words !== '') lines.push({ words, kind: { header, list, indent: list && indent } });
      if (index > 0) words = '';
      const isLabel =
        typeof link === 'string' && part !== link && `https://${part}` !== link && part.trim() !== '';
      const shown = isLabel ? `${part} (${link})` : part;
      // Blanks are dropped and the marks follow each character: "a b" in bold italic becomes
      // "abibbi". Spreading the string keeps an emoji whole.
      words += [...shown].map(character => (character.trim() === '' ? '' : character + marks)).join('');
    }
  }
  return lines;
}
