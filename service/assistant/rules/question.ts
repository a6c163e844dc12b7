import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';
import { usualForms } from '../../../src/calendar_core/typed_dates/plain_text.ts';

export interface Question {
  /** As it was typed. */
  readonly typed: string;
  /** Without blanks, with the characters that were meant. */
  readonly text: string;
  /** What the user's clock shows. */
  readonly now: DateTime;
  /** What the user has asked before, the oldest first. */
  readonly earlier: readonly string[];
}

/** Null without a time: nobody knows then what 今天 means. */
export function readQuestion({ localTime, inputText, currentInput, content }: JsonObject): Question | null {
  const now = DateTime.parse(String(localTime).slice(0, 19));
  const input = content ?? inputText;
  if (!now || typeof input !== 'string') return null;
  const [context = '', question] = input.split(/【当前输入】\n(.*)/s);
  const text = typeof currentInput === 'string' ? currentInput : (question ?? input);
  const earlier = [...context.matchAll(/^用户: (.*)$/gm)].map(([, turn = '']) => meantText(turn));
  return { typed: text, text: meantText(text), now, earlier };
}

/** Sounds alike, or nearly: what an input method offers first. */
const mistyped: Readonly<Record<string, string>> = {
  周未: '周末',
  代办事: '待办事',
  加个代办: '加个待办',
  '代办(?=[:清列有吗里]|$)': '待办',
  待半: '待办',
  '提新|题醒|提性': '提醒',
  '日称|日成': '日程',
  '拼架|拼价': '拼假',
  '(?<=[放请])价': '假',
  '调修|调体': '调休',
  '(?<=[哪天几日需要])补[搬办](?=$|[吗呀?])': '补班',
  '(?<=几)好(?=$|[?了])': '号',
  '(?<=星期|周)机': '几',
  '(?<=[生工作])曰': '日',
  '(?<=[农公阳阴黄])[力厉]': '历',
  天汽: '天气',
};
const corrections = Object.entries(mistyped).map(
  ([wrong, right]) => [new RegExp(wrong, 'g'), right] as const,
);

/** Nobody asks a longer question: of a pasted text the beginning is enough. */
export const mostRead = 1000;

export function meantText(text: string): string {
  const plain = usualForms(text.slice(0, mostRead))
    .replace(/[，？！；]/g, mark => String.fromCharCode(mark.charCodeAt(0) - 0xfee0))
    .replace(/(?<=[^ -~])\s+|\s+(?=[^ -~])/g, '')
    .trim()
    .toLowerCase();
  return corrected(plain);
}

/** For texts that are kept: all else stays as it was typed. */
export function corrected(text: string, most = mostRead): string {
  const read = text.slice(0, most);
  return corrections.reduce((meant, [wrong, right]) => meant.replace(wrong, right), read);
}
