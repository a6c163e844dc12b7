import { partOfDay } from '../../calendar_core/typed_dates/parts_of_day.ts';
import { someFestival } from '../words/festivals.ts';

/** Lower case, without any white space. */
export function normalizeForMatching(text: string): string {
  return text.toLowerCase().replace(/\s+/g, '');
}

export function compactLength(text: string): number {
  return text.replace(/\s+/g, '').length;
}

const clockTime = new RegExp(String.raw`\d[点时]|\d:\d|${partOfDay}[\d一二两三四五六七八九十]`);

/**
 * Whether a text names a time, such as 3点, 15:30 or 晚上8. It then belongs on the calendar, also when the user wants it
 * noted.
 */
export function mentionsClockTime(text: string): boolean {
  return clockTime.test(normalizeForMatching(text));
}

const wholeQuestion = new RegExp(
  String.raw`^.{0,3}(?:\d|[今明后昨][天晚早]|[今明去]年|[这本下上]个?[周月]|周|星期|${someFestival}|生日)` +
    '.*(?:几|吗|多少|多久|什么|啥|怎么|如何|哪|有没有)',
);

/** Whether a question needs nothing that was said before: 端午节是哪天 names its own day, 最多能休几天 does not. */
export function isWholeQuestion(text: string): boolean {
  return wholeQuestion.test(normalizeForMatching(text));
}

const restoring = new RegExp(
  '^(?:请|帮我|给我|算了|不行|不对|不是|[改删弄]?错了|等等|还是|把?它们?|[,，])*(?:(?<=还是)(?:按)?原来的?时间|(?:改|变|恢复)回?(?:来|去|原[来样状先]|之前)|还原|撤[销回]|' +
    '(?:撤[销回]|取消(?=.*(?:修改|改动|更改|操作)))(?:刚[才刚]|上一?次|这次))的?(?:那个|样子?|时间|修改|改动|更改|操作)*(?:吧|一下|了|[。!！])*$',
);

/** Whether a text asks to undo what the assistant has changed: 改回来, 撤销刚才的修改. */
export function asksToRestore(text: string): boolean {
  return restoring.test(normalizeForMatching(text));
}

/** Whether a text is a pasted announcement, which only the service can read. */
export function looksLikeNotice(text: string): boolean {
  return (
    compactLength(text) > 17 &&
    /通知|公告|尊敬的|您好|讲座地点|参训对象|授课人|培训通知/.test(normalizeForMatching(text)) &&
    /\d{4}年\d{1,2}月\d{1,2}日|\d{4}[./-]\d{1,2}[./-]\d{1,2}|\d{1,2}:\d{2}|周[一二三四五六日]|星期/.test(text)
  );
}
