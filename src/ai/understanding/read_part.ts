import { findItemById } from '../conversation/candidate_items.ts';
import { isSpecialDay } from '../items/meant_item.ts';
import { readSpans } from '../words/named_spans.ts';
import { withoutSpans } from '../words/without_spans.ts';
import { findMeant } from './find_meant.ts';
import { readListQuestion } from './lists.ts';
import { chosenByMost, describeItem, readItemQuestion } from './questions.ts';
import { readChange } from './read_change.ts';
import { agreed, type Reader, type Step } from './steps.ts';
import { readClause } from './wishes.ts';

/** 在哪打 */
const doing = /^[去来上开做办搞打跑练播见吃喝看学读玩录拍约游骑坐走发]$/;
/** Null for what is not understood. */
export function readPart(part: string, reader: Reader): readonly Step[] | null {
  const own = readClause(part);
  const deleted = readRestored(own.text, reader);
  if (deleted) return deleted;
  const clause = { ...own, isCorrection: own.isCorrection || reader.isCorrection };
  reader.isCorrection = clause.isCorrection;
  const { text } = clause;
  const born = readBirthYear(text, reader);
  if (born) return born;
  if (text === '') return clause.isCorrection ? [{ kind: 'say', text: agreed }] : [];
  const most = chosenByMost(part, reader.listed);
  if (most) return [{ kind: 'tell', text: describeItem(most, ['length']), items: [most] }];
  return (
    readQuestion(part.replace(/^(?:还有|另外|顺便|然后|那|再)+/, ''), reader) ??
    readChange(clause, reader) ??
    readList(part, reader)
  );
}

function readQuestion(part: string, reader: Reader): readonly Step[] | null {
  const { request, shown, subject } = reader;
  const { services, askedAt: now } = request;
  const question = readItemQuestion(part);
  if (!question) return null;
  const found = findMeant(question.about, {
    ...{ services, now, listed: reader.listed },
    shown: subject.length > 0 ? subject : shown,
  });
  if (!found) return tellMissing(question.about, reader);
  const items = /下一?[次节回]/.test(part) ? found.items.slice(0, 1) : found.items;
  const { rest } = found;
  // 春节是哪天 is about no item of that day.
  if (!found.isNamed && found.days.length > 0 && !question.aspects.includes('place')) return null;
  // 在哪儿拍 is about 拍摄.
  const isAbout =
    rest === '' ||
    doing.test(rest) ||
    [...rest].every(letter => items.some(({ title }) => title.includes(letter)));
  const isTooMuch = !found.isNamed && items.length > 3;
  if (!isAbout || isTooMuch) return null;
  reader.subject = items;
  return [{ kind: 'tell', text: items.map(item => describeItem(item, question.aspects)).join('\n'), items }];
}

/** 刚删的帮我恢复一下: what is gone is proposed anew. */
function readRestored(text: string, { request, chat }: Reader): readonly Step[] | null {
  if (
    !/(?:删|取消)(?:了|掉)?的.*(?:恢复|找回|加回|还原)|(?:恢复|找回|还原).*(?:删|取消)(?:了|掉)?的/.test(text)
  )
    return null;
  const { services } = request;
  const gone = chat.memory.deletedItems.filter(({ id }) => !findItemById(services, id));
  return gone.length > 0
    ? [{ kind: 'again', items: gone }]
    : [{ kind: 'say', text: '这次对话里没有删除过日程或待办。' }];
}

/** 去年体检是哪天: there is one, and not then. */
function tellMissing(about: string, { request: { services, askedAt: now } }: Reader): readonly Step[] | null {
  const days = readSpans(about, now.date);
  const known = findMeant(withoutSpans(about, days, '\n'), { services, now, shown: [], withPast: true });
  const [item] = known?.isNamed && known.rest === '' ? known.items : [];
  const when = days.map(({ start, end }) => about.slice(start, end)).join('、');
  return item && when && !isSpecialDay(item)
    ? [{ kind: 'say', text: `${when}没有「${item.title}」。` }]
    : null;
}

/** 他是85年的 */
function readBirthYear(text: string, { shown }: Reader): readonly Step[] | null {
  const [, digits = ''] = /^[他她]?是?((?:19|20)?\d\d)年(?:的|生的?|出生的?)?$/.exec(text) ?? [];
  const [item, ...others] = shown;
  if (!digits || others.length > 0 || item?.specialData?.type !== 'birthday') return null;
  const year = Number(digits.length === 2 ? `19${digits}` : digits);
  return [{ kind: 'update', item, fields: { origin_year: year }, isSure: true }];
}

/** Read again once what was said before it is done: 书还了，还剩啥. */
function readList(part: string, { request }: Reader): readonly Step[] | null {
  const read = () => readListQuestion(part, request);
  return read() && [{ kind: 'list', read }];
}
