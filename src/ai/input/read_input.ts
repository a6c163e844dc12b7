import { OcrService } from '../../ai_client/ocr/ocr_service.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { SpeechService } from '../../ai_client/speech/speech_service.ts';
import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { AnswerRows } from '../conversation/answer_rows.ts';
import type { AiChatMessage, ContentOf } from '../conversation/messages.ts';
import { pictureTextMark } from '../routing/input_tests.ts';

interface SentInput {
  readonly chat: Pick<AiChatSession, 'messages' | 'updateMessage'>;
  /** Ids of the messages that the user has sent together. */
  readonly sent: readonly number[];
  /** The rows of the answer. */
  readonly rows: AnswerRows;
}

/**
 * Reads what typed or spoken words and pictures ask together; null when they say nothing, which the user is told. A
 * picture that cannot be read says so in its place, and the rest counts. Another try reads only what is missing.
 */
export async function readInput(services: Services, { chat, sent, rows }: SentInput): Promise<string | null> {
  const { signal } = rows.turn;

  const readText = async ({ id, content }: AiChatMessage): Promise<string> => {
    if (content.kind === 'text') return content.text;
    if (content.kind !== 'image' && content.kind !== 'voice') return '';
    if (content.text !== undefined) return content.text;
    chat.updateMessage(id, { pending: true });
    const read = await (content.kind === 'image' ? look(content) : listen(content)).finally(() =>
      chat.updateMessage(id, { pending: false }),
    );
    chat.updateMessage(id, { content: read });
    return read.text ?? '';
  };
  const look = async ({ kind, picture }: ContentOf<'image'>): Promise<ContentOf<'image'>> => {
    try {
      const text = await OcrService.of(services).recognizeText(picture, signal);
      return { kind, picture, text: text.trim() };
    } catch (error) {
      if (signal.aborted) throw error;
      return { kind, picture, failure: pictureFailure(error) };
    }
  };
  const listen = async (content: ContentOf<'voice'>): Promise<ContentOf<'voice'>> => {
    const { wav } = content.recording;
    const text = await SpeechService.of(services).recognize(wav, signal).catch(failSpeech);
    return { ...content, text: text.trim() };
  };

  const messages = chat.messages.filter(({ id }) => sent.includes(id));
  const pictures = messages.filter(({ content }) => content.kind === 'image');
  const words = messages.filter(message => !pictures.includes(message));
  const readAll = async (some: readonly AiChatMessage[]) =>
    (await Promise.all(some.map(readText))).filter(text => text !== '').join('\n');
  const [said, seen] = await Promise.all([readAll(words), readAll(pictures)]);

  const question = [said, seen && `${pictureTextMark}：\n${seen}`].filter(Boolean).join('\n');
  const last = sent.at(-1);
  if (question !== '' && last !== undefined) {
    chat.updateMessage(last, { asked: question });
    return question;
  }
  const hasFailed = chat.messages.some(
    ({ id, content }) => sent.includes(id) && content.kind === 'image' && content.failure,
  );
  if (hasFailed) throw new SkillError('refused', '图片没有读取成功，请重试。');
  const text =
    pictures.length > 0
      ? '未识别到图片文字，请缩小截图、提高清晰度或避免超长大图后重试。'
      : '未识别到有效语音内容。';
  rows.show({ kind: 'text', text });
  return null;
}

/** Only the text of some errors is meant for the user. */
function pictureFailure(error: unknown): string {
  return error instanceof FormatError ? error.message : SkillError.from(error).message;
}

function failSpeech(error: Error): never {
  const what = '语音识别失败';
  if (!(error instanceof SkillError) || error.message.startsWith(what)) throw error;
  throw new SkillError(error.kind, `${what}：${error.message}`);
}
