import type { JsonObject } from '../../base/text/json_object.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { OpenProposal } from '../items/open_proposal.ts';
import type { ListAnswer } from './lists.ts';
import type { Wish } from './wishes.ts';

/** What one part of a sentence comes to, once it is known for certain. */
export type Step =
  | {
      readonly kind: 'update';
      readonly item: AgendaItem;
      readonly fields: JsonObject;
      /** Of what repeats, all later days. Undefined: as was said before. */
      readonly isForAll: boolean | undefined;
    }
  | { readonly kind: 'draft'; readonly proposal: OpenProposal; readonly changed: AgendaItem }
  /** A lesson is changed in its timetable, which has a way of its own. */
  | { readonly kind: 'lesson'; readonly text: string }
  | { readonly kind: 'delete'; readonly items: readonly AgendaItem[]; readonly isForAll: boolean }
  | { readonly kind: 'again'; readonly items: readonly AgendaItem[] }
  | { readonly kind: 'which'; readonly items: readonly AgendaItem[] }
  | { readonly kind: 'say'; readonly text: string }
  | {
      readonly kind: 'tell';
      readonly text: string;
      readonly items: readonly AgendaItem[];
      /** It asks what is to be changed: a time is answer enough then. */
      readonly asksForChange?: true;
    }
  | { readonly kind: 'list'; readonly read: () => ListAnswer | null };

/** Only said where nothing else is done. */
export const agreed = '好的。';

/** What one part of a sentence may refer to. */
export interface Reader {
  readonly request: ActionRequest;
  readonly chat: AiChatSession;
  /** What 它 would be. */
  shown: readonly AgendaItem[];
  readonly listed: readonly AgendaItem[];
  /** 不对，推半小时: the part before has said that it is one. */
  isCorrection: boolean;
  /** The part before is of something new: 添加乐乐的生日，6月1号. */
  isOfNew: boolean;
  /** What the parts before make of an item, by its id: 提前到一点，开两个小时. */
  readonly changed: Map<string, AgendaItem>;
  /** What the part before asked for: 拍摄推迟一天，剪片也顺延. */
  lastWish: Wish | null;
  /** What the part before was about. */
  subject: readonly AgendaItem[];
}
