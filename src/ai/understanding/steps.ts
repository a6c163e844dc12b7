import type { JsonObject } from '../../base/text/json_object.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { OpenProposal } from '../items/open_proposal.ts';
import type { ListAnswer } from './lists.ts';
import type { Wish } from './wishes.ts';

/** What is to be done for one part of a sentence that is understood for certain. */
export type Step =
  | {
      readonly kind: 'update';
      readonly item: AgendaItem;
      readonly fields: JsonObject;
      /** Whether all later days of a series are meant; undefined for what was said before. */
      readonly isForAll: boolean | undefined;
    }
  | { readonly kind: 'draft'; readonly proposal: OpenProposal; readonly changed: AgendaItem }
  /** A text for the timetable, where lessons are changed. */
  | { readonly kind: 'lesson'; readonly text: string }
  | { readonly kind: 'delete'; readonly items: readonly AgendaItem[]; readonly isForAll: boolean }
  | { readonly kind: 'again'; readonly items: readonly AgendaItem[] }
  | { readonly kind: 'which'; readonly items: readonly AgendaItem[] }
  | { readonly kind: 'say'; readonly text: string }
  | {
      readonly kind: 'tell';
      readonly text: string;
      readonly items: readonly AgendaItem[];
      /** Whether the answer asks what is to be changed: then a mere time is enough. */
      readonly asksForChange?: true;
    }
  | { readonly kind: 'list'; readonly read: () => ListAnswer | null };

/** Said only where nothing else is done. */
export const agreed = '好的。';

/** What one part of a sentence may refer to. */
export interface Reader {
  readonly request: ActionRequest;
  readonly chat: AiChatSession;
  /** The items that were spoken of before, which 它 would mean. */
  shown: readonly AgendaItem[];
  readonly listed: readonly AgendaItem[];
  /** Whether the part before has said that this is a correction: 不对，推半小时. */
  isCorrection: boolean;
  /** Whether the part before is about something new: 添加乐乐的生日，6月1号. */
  isOfNew: boolean;
  /** Items by their ids, as the parts before would change them: 提前到一点，开两个小时. */
  readonly changed: Map<string, AgendaItem>;
  /** What the part before wanted: 拍摄推迟一天，剪片也顺延. */
  lastWish: Wish | null;
  /** The items that the part before was about. */
  subject: readonly AgendaItem[];
}
