import { politeEnd, politeWords } from '../../words/polite.ts';
import { readSaidDates } from '../../words/said_dates.ts';
import { pictureText } from '../items/wrapped_text.ts';
import type { Question } from '../question.ts';

/** Words before the text itself, such as 帮我记一下 or 新建便签：. */
const before = new RegExp(
  String.raw`^(?:[\s,，:：。]|${politeWords}|再(?=[帮记建加写])|(?:用|在)?(?:便签|备忘录?|笔记)(?:里|中|上)?(?=[记写存加:：,，])|(?:记录?|写|存|加|建|添加|新建|新增|创建)(?:一?下(?:来)?|住|到|进|一?[个条张]|成)?(?:新的?)?(?:便签|备忘录?|笔记)(?:里|中|上)?|(?:记录?|写|存)(?:一?下(?:来)?|住|[个条张])|(?:列|写|做|[新创]?建)(?:一?[个份])?(?=[^,，:：]{0,8}清单[:：])|记(?=[:：]))+`,
);
const after = new RegExp(
  `(?:${politeEnd}|(?:请|麻烦你?|帮我|给我)*(?:记录?(?:一?下来?|住)|[记存写加放][到在进](?:便签|备忘录?|笔记)[里中上]?))+$`,
);
const tagWords = /[#＃](?<hash>[^\s#＃,，。]{1,20})|标签[是为:：]?\s*(?<named>[^\s,，。]{1,20})/;
const mostTitle = 20;
/** A longer text was pasted: all of it is meant. */
const longestRequest = 1000;

/** Reads a note, with its text as it was spoken. It is stored at once, so nothing is added or changed. */
export function extractNote({ typed, now }: Question): object | undefined {
  const { hash, named } = tagWords.exec(typed)?.groups ?? {};
  const text = (pictureText(typed) ?? typed).trim().replace(tagWords, '').trim();
  const content = text.length > longestRequest ? text : text.replace(before, '').replace(after, '');
  if (content === '') return undefined;
  const tag = hash ?? named ?? '';
  const { start, end, recurrence } = readSaidDates(content, now);
  const [firstLine = ''] = content.split('\n');
  return {
    title:
      firstLine.length > mostTitle ? (firstLine.split(/[,，。;；]/)[0] ?? '').slice(0, mostTitle) : firstLine,
    content,
    ...(start?.isSameDay(end ?? start) && !recurrence && { related_date: start.formatDateKey() }),
    ...(tag && { tag }),
  };
}
