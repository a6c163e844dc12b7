import type { SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { PickedFile } from '../../platform/files.ts';
import type { TaskBreakdownContent } from '../breakdown/breakdown_card.ts';
import type { CourseCard } from '../courses/course_cards.ts';
import type { LeavePlanData } from '../dates/leave_plan_data.ts';
import type { ItemCards } from '../items/item_cards.ts';
import type { RecordCards } from '../records/record_cards.ts';
import type { Suggestion } from '../schedule/suggestion.ts';
import type { Subject } from './private_items.ts';

/** A page that an answer leads to. */
export interface AnswerLink {
  readonly destination:
    | 'almanac'
    | 'auspicious_day'
    | 'date_calc'
    | 'holiday'
    | 'weather'
    | 'todo'
    | 'schedule'
    | 'note'
    | 'record'
    | 'days_matter'
    | 'timetable'
    | 'cycle'
    | 'help';
  /** The day that was asked about: the link leads there on later days, too. */
  readonly date?: DateTime;
  readonly activity?: string;
  /** The picture of a timetable that is to be read. */
  readonly picture?: PickedFile | undefined;
  readonly tab?: number;
}

export interface MarkdownAnswer {
  readonly kind: 'markdown';
  readonly markdown: string;
  /** What the JSON blocks of the text are: charts to draw, or changes to offer. Without it they are shown as text. */
  readonly holds?: 'charts' | 'suggestions' | undefined;
  /** Ids of the suggestions that were carried out. */
  readonly appliedIds?: readonly string[];
  /** Suggestions that the app itself has worked out; the text names them by their ids. */
  readonly suggestions?: readonly Suggestion[] | undefined;
  /** Ids of the items that the answer speaks of. A suggestion changes no other. */
  readonly itemIds?: readonly string[];
}

/** What a row of the conversation shows. Each kind has its view in `src/ai/panel/message_content.tsx`. */
export type MessageContent =
  /**
   * `isStatus`: a step that was done. `canRetry`: the request failed and can be asked again. `isHint`: what could be
   * said next, no part of the talk.
   */
  | {
      readonly kind: 'text';
      readonly text: string;
      readonly isStatus?: boolean;
      readonly canRetry?: boolean;
      readonly isHint?: boolean;
    }
  | MarkdownAnswer
  /** `text`: what the picture says, once it was read; `failure`: why it could not be read. */
  | {
      readonly kind: 'image';
      readonly picture: PickedFile;
      readonly text?: string;
      readonly failure?: string | undefined;
    }
  | { readonly kind: 'voice'; readonly recording: SpeechRecording; readonly text?: string }
  | { readonly kind: 'leavePlan'; readonly plan: LeavePlanData }
  | { readonly kind: 'navLink'; readonly text: string; readonly link: AnswerLink }
  | ItemCards
  | RecordCards
  | CourseCard
  | TaskBreakdownContent;

export type ContentOf<Kind extends MessageContent['kind']> = Extract<MessageContent, { readonly kind: Kind }>;

export interface AiChatMessage {
  readonly id: number;
  readonly isUser: boolean;
  /** Whether the assistant still works on it, or still reads what the user has sent. */
  readonly pending: boolean;
  /** What several messages sent together ask, such as pictures and speech. The last of them has it. */
  readonly asked?: string;
  /** Whether a card is doing what the user has pressed. */
  readonly isWorking?: boolean;
  /** What the answer speaks of. Once one of these is locked, the answer is not sent again. */
  readonly subjects: readonly Subject[];
  readonly content: MessageContent;
  readonly createdAt: DateTime;
}
