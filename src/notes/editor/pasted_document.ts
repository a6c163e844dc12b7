import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import { foreignHtmlToNoteHtml, htmlHasNonWebImage } from '../../richtext/import/foreign_html.ts';
import { detectMarkdownSignals, looksLikeMarkdown } from '../../richtext/import/markdown_signals.ts';
import { noteLength } from './note_length.ts';
import type { PastedContent } from './surface/editing_surface.ts';

export interface PastedDocument {
  /** Null when there is nothing that a note can hold. */
  readonly document: DeltaDocument | null;
  readonly message?: string;
}

const noLocalImages = '暂不支持粘贴本地图片，请使用网络图片';

/** Reads what the note gets from the clipboard. */
export async function readPasted(pasted: PastedContent): Promise<PastedDocument> {
  const { ownCopy, html, text, styles, hasImage } = pasted;
  if (ownCopy) return { document: ownCopy };
  if (html.trim() !== '') {
    const document = noteHtmlToDelta(foreignHtmlToNoteHtml(html, 'page'));
    return {
      document: noteLength(document) === 0 ? null : withoutLastBreak(document),
      ...(htmlHasNonWebImage(html) && { message: noLocalImages }),
    };
  }
  if (hasImage) return { document: null, message: noLocalImages };
  if (!looksLikeMarkdown(detectMarkdownSignals(text))) {
    return { document: text === '' ? null : [{ insert: text.replace(/\r\n?/g, '\n'), attributes: styles }] };
  }
  // Only fetched here, since few notes ever need it.
  const { markdownToNoteHtml } = await import('../../richtext/import/markdown_to_note_html.ts');
  return { document: noteHtmlToDelta(markdownToNoteHtml(text)), message: '已按 Markdown 导入，正在自动保存' };
}

/** Leaves out the break behind a single line: a few words from a page belong into the line in which they are pasted. */
function withoutLastBreak(document: DeltaDocument): DeltaDocument {
  const last = document.at(-1);
  const breaks = document.map(({ insert }) =>
    typeof insert === 'string' ? insert.split('\n').length - 1 : 0,
  );
  const isOneLine = breaks.reduce((sum, count) => sum + count, 0) === 1;
  if (!isOneLine || typeof last?.insert !== 'string' || !last.insert.endsWith('\n') || last.attributes) {
    return document;
  }
  const insert = last.insert.slice(0, -1);
  return [...document.slice(0, -1), ...(insert === '' ? [] : [{ insert }])];
}
