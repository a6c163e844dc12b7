import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { notesForAi, trackersForAi } from '../conversation/private_items.ts';
import { namesIn } from '../rules/records/notes.ts';
import { commonLength } from '../words/common_length.ts';
import { meantText } from '../words/meant_text.ts';
import { readSpans } from '../words/named_spans.ts';
import { questionWords } from '../words/question_words.ts';
import { withoutSpans } from '../words/without_spans.ts';
import { type LocalDomain, localDataItem } from './local_data.ts';
import { itemsNamed, readLocalItem } from './local_items.ts';
import { trackerFor } from './tracker_for.ts';

const asksToSee = /[看查找]|记录|^我的|的.{2,4}$/;

/** Tells whether a question is about a note or a record of the user: 昨天营业额多少, 查一下12月3日的日记. Null for neither. */
export function domainNamed(services: Services, question: string, now: DateTime): LocalDomain | null {
  const asked = meantText(question);
  if (!questionWords.test(asked) && !asksToSee.test(asked)) return null;
  // Days are left out: 下个月有几个周末 names no note about weekends.
  const text = withoutSpans(asked, readSpans(asked, now.date, true), '\n');
  const trackers = trackersForAi(services);
  if (/记录|追踪/.test(text) || trackers.includes(trackerFor(text, false, trackers) ?? '')) return 'record';
  const notes = notesForAi(services);
  const isNamed = notes.some(({ title, tag }) =>
    [title, tag].some(name => commonLength(name.toLowerCase(), text) > 1),
  );
  // What is asked for may stand within any note: 瓷砖是什么牌子.
  const names = questionWords.test(asked) ? namesIn(text).filter(({ length }) => length > 1) : [];
  const isWritten = () => itemsNamed(names, notes.map(localDataItem).map(readLocalItem)).length > 0;
  return isNamed || isWritten() ? 'note' : null;
}
