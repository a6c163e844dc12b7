/*
 * Answers questions about the records of trackers, and turns a request to change one into a delete
 * or an update. Both ways find their records through recordsMeant, which narrows them by the days
 * and then by the names in the text and puts the newest first. The comparisons, the ranges and the
 * choice of the last record all rely on that order. A change needs a single record; otherwise the
 * user is asked which one is meant.
 */
import { readSpans } from '../../../../src/ai/words/named_spans.ts';
import { withoutSpans } from '../../../../src/ai/words/without_spans.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { dayText } from '../../../../src/calendar_core/days/date_texts.ts';
import { beforeChoice, chosenByNumber, textBeforeTarget } from '../items/change_words.ts';
import type { Question } from '../question.ts';
import { readAmount, trackerFor } from './extract_record.ts';
import { askWhich, itemsNamed, type LocalItem } from './local_items.ts';

/** What is measured is not added up. */
export const measured = /体重|身高|血压|血糖|心率|体温|腰围|体脂|尿酸|结余/;
/**
 * Cuts only the ids: the answer in words still counts and sums all records that were found.
 */
const mostRecords = 20;

export function findRecords({ text, now }: Question, records: readonly LocalItem[]): object {
  // 比昨天 must not reach the search as a day, or only the records of yesterday would be left and
  // there would be nothing to compare.
  const found = recordsMeant(text.replace(/比(?:昨天|前天|之前)/, '比上次'), records, now);
  const [last] = found;
  if (!last) return { operation: 'query', ids: [] };
  const [, before] = found;
  if (/比(?:上次|上一次|昨天|之前)/.test(text) && before)
    return { operation: 'query', ids: [last.id, before.id], answer: describeStep(last, before) };
  const isAboutLast = /上次|上一次|上回|最近一次|多久没|多长时间没/.test(text);
  return {
    operation: 'query',
    ids: (isAboutLast ? [last] : found.slice(0, mostRecords)).map(({ id }) => id),
    answer: isAboutLast ? describeLast(last, now) : describeAll(found),
  };
}

/** 比上次轻了多少 */
function describeStep(last: LocalItem, before: LocalItem): string {
  // Rounded to two decimals, since 61.2 - 62 is not exactly -0.8 in floating point. Values such as
  // 120/80 give NaN and so no sentence.
  const step = Math.round((Number(last.value) - Number(before.value)) * 100) / 100;
  if (!Number.isFinite(step)) return '';
  const change = step === 0 ? '和上次一样' : `比上次${step > 0 ? '多' : '少'} ${Math.abs(step)} ${last.unit}`;
  return `${last.title}${change}。`;
}

function describeLast({ date }: LocalItem, now: DateTime): string {
  if (!date) return '';
  const days = now.daysSince(date);
  return `上一次是 ${dayText(date)}，${days === 0 ? '就在今天' : `${days} 天前`}。`;
}

function describeAll(records: readonly LocalItem[]): string {
  const [last] = records;
  const first = records.at(-1);
  const values = records.map(({ value }) => Number(value));
  // Kilometres and minutes, or two trackers, cannot be summed up in one sentence; the answer is
  // then empty.
  const isOneKind = new Set(records.map(({ title, unit }) => `${title} ${unit}`)).size === 1;
  if (!last || !first || !isOneKind) return '';
  const { title, unit } = last;
  // Number('') is 0 and would pass as finite, so the empty value of a check-in is tested as text.
  // Such records are only counted.
  if (values.some(value => !Number.isFinite(value)) || last.value === '')
    return `${title}共 ${records.length} 次。`;
  // The oldest is at the end of the list, so the sentence runs from the earliest value to the
  // latest.
  if (measured.test(title))
    return records.length > 1
      ? `${title}从 ${first.value} 到 ${last.value} ${unit}。`
      : `${title}最近是 ${last.value} ${unit}。`;
  const sum = Math.round(values.reduce((total, value) => total + value, 0) * 100) / 100;
  return `${title}共 ${sum} ${unit}，${records.length} 次。`;
}

/**
 * Words that belong to the question or command and name no record. What is left after them is
 * taken for names.
 */
const otherWords =
  /记录|追踪|上[次回]|上一次|最近(?:一次)?|多久|多长时间|多少|什么时候|一共|总共|平均|怎么样|情况|趋势|变化|几[次天]?|钱|哪|查|看看?|删掉?|删除|去掉|更正|修改|改|把|将|给|的|是|没|有|了|吗|呢|吧|我|刚才?|那|这|[个条次]|[,，。!！?？、:：;；\s]/g;

/** The newest first. */
function recordsMeant(text: string, records: readonly LocalItem[], now: DateTime): readonly LocalItem[] {
  const days = readSpans(text, now.date, true);
  const ofDays = records.filter(
    ({ date }) =>
      days.length === 0 ||
      days.some(
        ({ first, last }) => date && date.epochDay >= first.epochDay && date.epochDay <= last.epochDay,
      ),
  );
  const words = withoutSpans(text, days);
  // Each is replaced by a blank, so that the words on both sides of it do not run together.
  const names = words.replace(otherWords, ' ').split(' ').filter(Boolean);
  const tracker = trackerFor(words, words.includes('打卡'), [...new Set(ofDays.map(({ title }) => title))]);
  const named = itemsNamed(names, ofDays);
  const ofTracker = ofDays.filter(({ title }) => title === tracker);
  // A text without names means all records of its days. Otherwise items found by name go first,
  // then those of the tracker; if neither fits, nothing is found.
  const found = names.length === 0 ? ofDays : named.length > 0 ? named : ofTracker;
  // Records without a date count as epoch day 0. Those of the same day keep the order in which
  // they came.
  return found.toSorted((a, b) => (b.date?.epochDay ?? 0) - (a.date?.epochDay ?? 0));
}

function recordsChosen({ text, now }: Question, records: readonly LocalItem[]): readonly LocalItem[] {
  const chosen = chosenByNumber(text, records);
  return chosen ? [chosen] : recordsMeant(text, records, now);
}

export function changeRecord(asked: Question, all: readonly LocalItem[]): object {
  const { text } = beforeChoice(asked);
  // If the text differs, the user has just answered which record was meant: that choice narrows
  // the list before the earlier request is applied to it.
  const records = text === asked.text ? all : recordsChosen(asked, all);
  const about = textBeforeTarget(text);
  // An old value at the end, such as 62公斤, is dropped, or it would be looked up as a name.
  const meant = recordsChosen({ ...asked, text: about.replace(/\d+(?:\.\d+)?[^,]{0,2}$/, '') }, records);
  const isLast = /刚才?|最近|最后|上一[条次]/.test(text);
  const [record, ...others] = isLast ? meant.slice(0, 1) : meant;
  if (!record || others.length > 0) return askWhich(meant, '记录');
  if (/删|去掉|清除|不要了/.test(text)) return { operation: 'delete', ids: [record.id] };
  // Uses the length of the uncut about, which has to be the beginning of text. All up to the first
  // digit goes, so a target without digits leads to the clarification.
  const amount = readAmount(text.slice(about.length).replace(/^\D+/, ''));
  if (!amount) return { clarification: '请说明要改成什么，例如“把今天的体重改成62公斤”。' };
  // A unit that was not said is left out of the patch instead of being sent empty.
  const changes = { value: amount.value, ...(amount.unit && { unit: amount.unit }) };
  return { operation: 'update', ids: [record.id], patches: [{ id: record.id, changes }] };
}
