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
  /** The day that was asked about, also when the link is pressed on a later one. */
  readonly date?: DateTime;
  readonly activity?: string;
  /** Of a timetable that is to be read. */
  readonly picture?: PickedFile | undefined;
  readonly tab?: number;
}

export interface MarkdownAnswer {
  readonly kind: 'markdown';
  readonly markdown: string;
  /** What its blocks of JSON are: charts to draw, or changes that the user can have made. Without it they are text. */
  readonly holds?: 'charts' | 'suggestions' | undefined;
  /** Of the suggestions, those that were carried out. */
  readonly appliedIds?: readonly string[];
  /** Those that the app has offered. */
  readonly suggestions?: readonly Suggestion[] | undefined;
  /** The items that it speaks of. A suggestion changes no other. */
  readonly itemIds?: readonly string[];
}

/** What a row of the conversation shows. Each kind has its view in `src/ai/panel/message_content.tsx`. */
export type MessageContent =
  /** `isStatus`: a step that was done. `canRetry`: the request failed and can be asked again. `isHint`: no part of the talk. */
  | {
      readonly kind: 'text';
      readonly text: string;
      readonly isStatus?: boolean;
      readonly canRetry?: boolean;
      readonly isHint?: boolean;
    }
  | MarkdownAnswer
  /** `text`: what it says, once it was read; `failure`: why it was not. */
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
  /** The assistant still works on it, or still reads what the user has sent. */
  readonly pending: boolean;
  /** Of the last one that was sent with pictures or speech: what all of them ask together. */
  readonly asked?: string;
  /** A card does what the user has pressed. */
  readonly isWorking?: boolean;
  /** What its request has found. */
  readonly subjects: readonly Subject[];
  readonly content: MessageContent;
  readonly createdAt: DateTime;
}
