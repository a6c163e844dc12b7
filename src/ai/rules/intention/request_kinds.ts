import type { DateTime } from '../../../base/time/date_time.ts';
import { looksLikeNotice } from '../../routing/text_tests.ts';
import { readSpans } from '../../words/named_spans.ts';
import { isKnownFact } from '../chat.ts';
import { conditionIn } from './condition.ts';
import { dayRequests } from './day_requests.ts';
import { changeRequests, itemRequests, recordRequests } from './item_requests.ts';
import { matchesRequestKind, type RequestKind } from './request_kind.ts';
import { arrangeRequests, otherRequests, overviewRequests } from './schedule_requests.ts';
import { readSentence } from './sentence.ts';

/** All kinds of requests. The first that fits counts, so those that one word gives away come first. */
const kinds: readonly RequestKind[] = [
  ...arrangeRequests,
  ...itemRequests,
  ...overviewRequests,
  ...recordRequests,
  ...changeRequests,
  ...dayRequests,
  ...otherRequests,
];

export const unclear = 'chat';

/** A longer text was pasted. Its first words may say what to do with it; 取消 further on is no order. */
const longestRequest = 100;
const firstWords = 40;

/** The action that a sentence asks for, or `free` for free time, which has no action of its own. */
export function kindOfRequest(text: string, now: DateTime): string {
  if (text.length > longestRequest || looksLikeNotice(text) || isMessage(text, now))
    return kindOfPastedText(text, now);
  const sentence = readSentence(text, now.date);
  if (isKnownFact(sentence.text)) return unclear;
  if (conditionIn(sentence.text)) return 'conditional_create';
  return kinds.find(kind => matchesRequestKind(kind, sentence))?.action ?? unclear;
}

/** Whether a text is a message to the user, which asks the assistant for nothing: 您已成功预约1月8日…，请提前15分钟到达. */
function isMessage(text: string, now: DateTime): boolean {
  const isToUser = /^(?:【.{1,12}】)?(?:尊敬的.{1,8}[,:]?)?您(?!.*[?吗])/.test(text);
  const asksToCome = /请.{0,4}提前.{1,8}(?:到|签到|入场|抵达|检票)/.test(text);
  return (isToUser || asksToCome) && readSpans(text, now.date).length > 0;
}

function kindOfPastedText(text: string, now: DateTime): string {
  const beginning = readSentence(text.slice(0, firstWords), now.date);
  const order = arrangeRequests.find(kind => matchesRequestKind(kind, beginning));
  return order?.action ?? (readSpans(text, now.date).length > 0 ? 'create' : unclear);
}
