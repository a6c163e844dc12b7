import { pictureTextMark } from './input_tests.ts';
import { compactLength } from './text_tests.ts';

/** What the user has said about a picture or a pasted text, and what is written there. */
interface PictureInput {
  readonly said: string;
  readonly written: string;
}

/** Splits an input into what was said and what is written on its pictures. Null where no picture was sent. */
export function readPictureInput(input: string): PictureInput | null {
  const [said = '', written] = input.split(`${pictureTextMark}：\n`);
  return written === undefined ? null : { said: said.trim(), written };
}

const namesText = /[这下]面?[段封条篇份]|邮件|短信|消息|通知|公告|聊天|群|纪要|原文|文章|内容|转发/;
const isLetter = /^(?:【|@|各位|尊敬的|亲爱的|大家好|您好|重要?通知|温馨提示)/;
const quoted = /[“"「『]([^”"」』]+)[”"」』]/;
const [shortestText, shortestLetter] = [10, 20];

/**
 * Splits an input into what the user says, such as 帮我总结这封邮件, and a text that others have written. Null when all words
 * are the user's own.
 */
export function readPastedInput(input: string): PictureInput | null {
  const text = input.trim();
  const [, said = '', below = ''] = /^([^：:\n]{0,30})[：:\n]+(.+)$/s.exec(text) ?? [];
  const isBelow = namesText.test(said) && compactLength(below) >= shortestText;
  if (isBelow) return { said, written: below };
  if (isLetter.test(text) && compactLength(text) >= shortestLetter) return { said: '', written: text };
  const [whole = '', written = ''] = quoted.exec(text) ?? [];
  return compactLength(written) >= shortestText ? { said: text.replace(whole, ''), written } : null;
}

const weekdays = ['一', '二', '三', '四', '五'];
const lessons = /第?[一二三四五六七八九\d]+节|语文|数学|英语|体育|课程表|课表/;

/** Whether the text is a timetable. These have their own way into the app, which reads weeks and rooms as well. */
export function looksLikeTimetable({ said, written }: PictureInput): boolean {
  const named = weekdays.filter(day => new RegExp(`(?:周|星期|礼拜)${day}`).test(written));
  const isWanted = said === '' || /日历|课|添加|导入|加|记/.test(said);
  return named.length > 3 && lessons.test(written) && isWanted;
}
