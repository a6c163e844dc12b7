import { pictureTextMark } from './input_tests.ts';
import { compactLength } from './text_tests.ts';

/** What somebody has said about a picture, and what is written on it. */
interface PictureInput {
  readonly said: string;
  readonly written: string;
}

/** Null where no picture was sent along. */
export function readPictureInput(input: string): PictureInput | null {
  const [said = '', written] = input.split(`${pictureTextMark}：\n`);
  return written === undefined ? null : { said: said.trim(), written };
}

const namesText = /[这下]面?[段封条篇份]|邮件|短信|消息|通知|公告|聊天|群|纪要|原文|文章|内容|转发/;
const isLetter = /^(?:【|@|各位|尊敬的|亲爱的|大家好|您好|重要?通知|温馨提示)/;
const quoted = /[“"「『]([^”"」』]+)[”"」』]/;
const [shortestText, shortestLetter] = [10, 20];

/** What others have written, and what the user says of it: 帮我总结这封邮件：…. Null for words of the user's own. */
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

/** It has its own way into the app, which reads weeks and rooms as well. */
export function looksLikeTimetable({ said, written }: PictureInput): boolean {
  const named = weekdays.filter(day => new RegExp(`(?:周|星期|礼拜)${day}`).test(written));
  const isWanted = said === '' || /日历|课|添加|导入|加|记/.test(said);
  return named.length > 3 && lessons.test(written) && isWanted;
}
