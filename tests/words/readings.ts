/*
 * Turns a text into three comparable strings in two ways: as typed into a form, and as said to the
 * assistant. Both readers work on one fixed day, at 10:30 unless told otherwise, so 明天 means the
 * same date in every run. Their dates share one shape, but their repetitions do not.
 */
import { extractSchedule } from '../../src/ai/rules/items/schedule_drafts.ts';
import { readQuestion } from '../../src/ai/rules/question.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { typedDates } from '../../src/calendar_core/typed_dates/form_dates.ts';
import { recogniseDateText } from '../../src/calendar_core/typed_dates/recognise_date_text.ts';
import { stripRecognisedTokens } from '../../src/calendar_core/typed_dates/strip_recognised_tokens.ts';

/** What becomes of a text that names a new event or todo. */
export interface Reading {
  /**
   * Month, day and time, such as 03-11T15:00, or a few words instead when there is no date or talk
   * yields several items.
   */
  readonly when: string;
  readonly repeat: string;
  readonly title: string;
}

export type Reader = (text: string, time?: string) => Reading;

/** This is a Wednesday. */
const today = '2027-03-10';
const usualTime = '10:30';

export function momentAt(time = usualTime): DateTime {
  return DateTime.parse(`${today} ${time}`) ?? DateTime.wall(2027, 3, 10);
}

export function inForm(text: string, time?: string): Reading {
  const read = recogniseDateText(text, momentAt(time));
  const { start, recurrence } = typedDates(read);
  return {
    when: start?.toIso().slice(5, 16) ?? 'no date',
    repeat: recurrence ? `${recurrence.frequency} ${recurrence.byWeekdays ?? ''}` : '',
    title: stripRecognisedTokens(text, read.spans),
  };
}

interface Draft {
  readonly title?: string;
  readonly start?: string;
  readonly due_date?: string;
  readonly recurrence?: {
    readonly frequency?: unknown;
    readonly byWeekdays?: unknown;
    readonly count?: number;
  };
}

/** Reads what is said to the assistant, without a language model. */
export function inTalk(text: string, time = usualTime): Reading {
  // The time has to be HH:MM, because the seconds are added here.
  const question = readQuestion({ localTime: `${today}T${time}:00`, inputText: text });
  const found = question ? extractSchedule(question, {}) : {};
  const drafts = Object.values(found as Record<string, readonly Draft[]>).flat();
  // Without a question or drafts, the defaults lead to an empty title and no date. With several
  // drafts, title and repetition still come from the first, while the date gives way to their
  // number.
  const [{ title = '', start, due_date: due, recurrence } = {}] = drafts;
  return {
    when: drafts.length > 1 ? `${drafts.length} items` : ((start ?? due)?.slice(5, 16) ?? 'no date'),
    repeat: recurrence ? JSON.stringify([recurrence.frequency, recurrence.byWeekdays, recurrence.count]) : '',
    title,
  };
}
