import type { Services } from '../../app_state/services.ts';
import { notesForAi, trackersForAi } from '../conversation/private_items.ts';
import { commonLength } from '../words/common_length.ts';
import { meantText } from '../words/meant_text.ts';
import type { LocalDomain } from './local_data.ts';
import { trackerFor } from './tracker_for.ts';

const asks = /[?吗呢]$|[几多怎哪看查找]|什么|记录|^我的|的.{2,4}$|(.)不\1/;

/** Of which a question speaks by name: 昨天营业额多少, 查一下12月3日的日记. */
export function domainNamed(services: Services, question: string): LocalDomain | null {
  const text = meantText(question);
  if (!asks.test(text)) return null;
  const trackers = trackersForAi(services);
  if (/记录|追踪/.test(text) || trackers.includes(trackerFor(text, false, trackers) ?? '')) return 'record';
  const isNamed = notesForAi(services).some(({ title, tag }) =>
    [title, tag].some(name => commonLength(name.toLowerCase(), text) > 1),
  );
  return isNamed ? 'note' : null;
}
