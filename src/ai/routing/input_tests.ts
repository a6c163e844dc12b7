import { TodoItem } from '../../events/model/todo_item.ts';

const longestTodo = 80;
const question = /[？?]|为什么|怎么|如何|请问|是不是|可不可以|能不能|是否/;
const greetings = ['你好', '嗨', '在吗', '谢谢', '辛苦了', '收到', '好的'];
const longestGreeting = 4;
const time = new RegExp(
  [
    String.raw`20\d{2}[-/.年]\d{1,2}[-/.月]\d{1,2}|\d{1,2}:\d{2}|\d{1,2}点`,
    '今天|明天|后天|本周|下周|(?:周|星期)[一二三四五六日天]|到期|截止|失效|过期',
  ].join('|'),
);
const task = new RegExp(
  [
    '增加|添加|补充|完善|优化|修复|处理|实现|支持|打包|设置|提示|记录|跟进|确认|提交|测试|发布|排查|更新|调整|重构',
    '清理|适配|整理|[，,、；;]',
  ].join('|'),
);

/**
 * Reads a text that could be a todo, though nobody has said so: 修复登录页的崩溃. Null for others, and for one with a time,
 * which belongs on the calendar.
 */
export function todoDraftFromInput(text: string): TodoItem | null {
  const plain = text.replace(/\s+/g, ' ').trim();
  if (!task.test(plain) || isGreeting(plain) || question.test(plain) || time.test(plain)) return null;
  const title = plain.replace(/[。；;，,]+$/, '').trim();
  return title === '' || plain.length > longestTodo ? null : new TodoItem({ title });
}

function isGreeting(text: string): boolean {
  return text.length <= longestGreeting && greetings.some(greeting => text.includes(greeting));
}

/** Stands between a request and the text of its pictures. */
export const pictureTextMark = '图片识别的文字内容如下';

/** Whether a text comes from a photographed plan, which is to be read even if nothing was asked. */
export function isOcrTextWithDates(text: string): boolean {
  return (
    text.includes(pictureTextMark) &&
    /\d{1,2}月\d{1,2}[日号]|\d{4}[./-]\d{1,2}[./-]\d{1,2}|\d{1,2}[：:]\d{2}/.test(text)
  );
}

/** The text after a colon or in the next line. The colon of 10:30 does not count. */
const afterLeadIn = /(?:(?<!\d)[：:]|[：:](?!\d)|\n)(.+)/s;
const quotes = [/“(.+)”/s, /"(.+)"/s, /「(.+)」/s, /『(.+)』/s];

/** The text that a request is about: after 把这段整理成待办, or in quotation marks. */
export function extractQuotedText(text: string): string | null {
  const parts = [afterLeadIn, ...quotes].map(pattern => pattern.exec(text.trim())?.[1]?.trim());
  return parts.find(Boolean) ?? null;
}
