import { recordsMeant } from '../../records/find_records.ts';
import { askWhich, type LocalItem } from '../../records/local_items.ts';
import { beforeChoice, chosenByNumber, readTarget } from '../items/change_words.ts';
import type { Question } from '../question.ts';
import { readAmount } from './extract_record.ts';

function recordsChosen({ text, now }: Question, records: readonly LocalItem[]): readonly LocalItem[] {
  const chosen = chosenByNumber(text, records);
  return chosen ? [chosen] : recordsMeant(text, records, now);
}

export function changeRecord(asked: Question, all: readonly LocalItem[]): object {
  const { text } = beforeChoice(asked);
  const records = text === asked.text ? all : recordsChosen(asked, all);
  const { about, target = '' } = readTarget(text, asked.now);
  const meant = recordsChosen({ ...asked, text: about.replace(/\d+(?:\.\d+)?[^,]{0,2}$/, '') }, records);
  const isLast = /刚才?|最近|最后|上一[条次]/.test(text);
  const [record, ...others] = isLast ? meant.slice(0, 1) : meant;
  if (!record || others.length > 0) return askWhich(meant, '记录');
  if (/删|去掉|清除|不要了/.test(text)) return { operation: 'delete', ids: [record.id] };
  const amount = readAmount(target);
  if (!amount) return { clarification: '请说明要改成什么，例如“把今天的体重改成62公斤”。' };
  const changes = { value: amount.value, ...(amount.unit && { unit: amount.unit }) };
  return { operation: 'update', ids: [record.id], patches: [{ id: record.id, changes }] };
}
