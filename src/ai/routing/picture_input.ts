import { pictureTextMark } from './input_tests.ts';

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

const weekdays = ['一', '二', '三', '四', '五'];
const lessons = /第?[一二三四五六七八九\d]+节|语文|数学|英语|体育|课程表|课表/;

/** It has its own way into the app, which reads weeks and rooms as well. */
export function looksLikeTimetable({ said, written }: PictureInput): boolean {
  const named = weekdays.filter(day => new RegExp(`(?:周|星期|礼拜)${day}`).test(written));
  const isWanted = said === '' || /日历|课|添加|导入|加|记/.test(said);
  return named.length > 3 && lessons.test(written) && isWanted;
}
