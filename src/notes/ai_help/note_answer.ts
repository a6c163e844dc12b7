import { SkillError } from '../../ai_client/skill_error.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { type DeltaDocument, imageOf } from '../../richtext/delta/delta_document.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import { decodeHtmlEntities, escapeStrictly } from '../../richtext/html/html_text.ts';
import { foreignHtmlToNoteHtml } from '../../richtext/import/foreign_html.ts';
import { noteLength } from '../editor/note_length.ts';

/** What the assistant makes of a note: while it comes, its words, and then a text that can take the place of the note's. */
export class NoteAnswer extends ChangeNotifier {
  words = '';
  document: DeltaDocument | null = null;
  failure: string | null = null;

  constructor(private readonly sent: DeltaDocument) {
    super();
  }

  get isComing(): boolean {
    return this.document === null && this.failure === null;
  }

  async read(pieces: AsyncIterable<string>): Promise<void> {
    try {
      let answer = '';
      for await (const piece of pieces) {
        answer += piece;
        this.words = wordsOf(answer);
        this.notify();
      }
      const rewritten = noteHtmlToDelta(extractResultHtml(answer));
      // An empty text must not take the place of the note.
      if (noteLength(rewritten) > 0) this.document = withPicturesOf(this.sent, rewritten);
      else this.failure = '未生成有效内容，请稍后再试';
    } catch (error) {
      this.failure = failureText(error);
    }
    this.notify();
  }
}

/** What the user is told of a failure: its own reason, where it has one. */
export function failureText(error: unknown): string {
  if (!(error instanceof SkillError)) return 'AI 处理失败，请重试';
  return error.kind === 'network' ? '网络异常，请检查连接后重试' : error.message;
}

/** The text of an answer whose HTML may break off anywhere, with a line for each of its lines. */
function wordsOf(html: string): string {
  const text = html
    .replace(/^\s*```(?:html)?/, '')
    .replace(/\s*(?:<\/(?:p|li|h\d|blockquote)>|<br ?\/?>)\s*/g, '\n')
    .replace(/<[^>]*(?:>|$)/g, '');
  return decodeHtmlEntities(text).trim();
}

/** Reads the HTML out of an answer. Some answers come in a fence, some without any markup. */
function extractResultHtml(answer: string): string {
  const text = (/```(?:html)?\s*([\s\S]*?)\s*```/.exec(answer)?.[1] ?? answer).trim();
  const isHtml = text.includes('<') && text.includes('>');
  return isHtml
    ? foreignHtmlToNoteHtml(text, 'answer')
    : `<p>${escapeStrictly(text).replaceAll('\n', '<br>')}</p>`;
}

/**
 * The answer with exactly the pictures that were sent. None is lost, and no other one is added: it could tell a
 * stranger who reads the note.
 */
function withPicturesOf(sent: DeltaDocument, answer: DeltaDocument): DeltaDocument {
  const left = sent.filter(({ insert }) => imageOf(insert) !== null);
  const kept = answer.filter(({ insert }) => {
    const address = imageOf(insert);
    if (address === null) return true;
    const place = left.findIndex(picture => imageOf(picture.insert) === address);
    if (place >= 0) left.splice(place, 1);
    return place >= 0;
  });
  return [...kept, ...left.flatMap(picture => [picture, { insert: '\n' }])];
}
