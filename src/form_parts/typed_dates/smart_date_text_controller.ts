import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clampSpans, isDeletion } from '../../calendar_core/typed_dates/clamp_spans.ts';
import {
  changedDateFields,
  dateFields,
  type FormDates,
  fillDates,
  inZone,
  saysSame,
  typedDates,
} from '../../calendar_core/typed_dates/form_dates.ts';
import {
  type DateField,
  type DateRecognition,
  nothingRecognised,
  type RecognisedSpan,
  recogniseDateText,
} from '../../calendar_core/typed_dates/recognise_date_text.ts';
import { stripRecognisedTokens } from '../../calendar_core/typed_dates/strip_recognised_tokens.ts';

/** The form that a title belongs to. */
export interface TitleForm {
  readonly clock: Clock;
  readonly settings: Pick<AppSettings, 'aiSmartDateParseEnabled' | 'aiStripDateFromTitle'>;
  /** Gives the dates that the form holds now. */
  readonly dates: () => FormDates;
  /** Called when words of the title have changed the dates. */
  readonly onRecognised: (dates: FormDates) => void;
  /** Whether a day for which neither words nor the user have named a time is a whole day, as most people mean it. */
  readonly hasWholeDays?: boolean;
  /** Whether an item has no end where no words name one, as a todo. */
  readonly hasMoments?: boolean;
  /**
   * Whether the title stands in a bar that has no fields for dates. Its days are whole ones, and whoever deletes its
   * words wants no date. In a form the date stays: the user may only tidy the title.
   */
  readonly isBar?: boolean;
  /** The first day of the term, from which 第8周周三 counts. */
  readonly firstWeek?: (text: string) => DateTime | null;
  /** Reads a text whose words mean other days than in most titles: 5月20日 is over in a birthday. */
  readonly read?: (text: string, now: DateTime) => DateRecognition;
}

/** The text of a title field, and the dates that its words give the form. */
export class SmartDateTextController {
  /** Rises when the field has something else to show. */
  readonly revision = new RevisionCounter();
  /** The moment from which its words count: 明天 stays the day that it was when it was typed. */
  typedAt: DateTime;
  /** Whether the words have given the form its dates, if only those that it had, or some that were tidied away. */
  hasFilled = false;
  private typedText = '';
  private recognisedText = '';
  private recognition: DateRecognition = nothingRecognised;
  /** The dates of the form without the words. */
  private before: FormDates;
  /** The dates of the form with the words, before any were deleted. */
  private lastTyped: FormDates;
  /** The dates of the form as the title last knew them. Whatever differs was set by hand. */
  private seen: FormDates;
  private readonly setByHand = new Set<DateField>();

  /** To be created once the form has its first dates. */
  constructor(private readonly form: TitleForm) {
    this.typedAt = form.clock.now;
    this.before = form.dates();
    this.lastTyped = this.before;
    this.seen = this.before;
    // The first reading of all takes as long as a hundred later ones: no key is to wait for it.
    form.clock.after(0, () => recogniseDateText('每', this.typedAt));
  }

  get text(): string {
    return this.typedText;
  }

  /** The words to light up: those that were understood and still say what the form holds. */
  get spans(): readonly RecognisedSpan[] {
    const dates = this.form.dates();
    const typed = typedDates(this.recognition, dates.start);
    return clampSpans(this.recognition.spans, this.recognisedText, this.text).filter(({ fields }) =>
      fields.every(field => saysSame(field, dates, typed)),
    );
  }

  /** Called when the text has changed. While an input method is composing, the text is only kept. */
  onTextChanged(text: string, isComposing = false): void {
    this.typedText = isComposing ? text : collapseLineBreaks(text);
    if (!isComposing) this.recognise();
    this.revision.increment();
  }

  /** Goes on with a text that was left, from the moment at which it was typed. */
  resume(text: string, typedAt: DateTime): void {
    this.typedText = text;
    this.recognise(typedAt);
    this.revision.increment();
  }

  /** Sets a title that comes from elsewhere together with its dates: its words are no news. */
  setText(text: string): void {
    this.typedText = text;
    this.recognisedText = text;
    this.recognition = nothingRecognised;
    this.revision.increment();
  }

  /** Reads the title anew, after recognition was switched on or off. */
  resetRecognition(): void {
    this.recognisedText = '';
    this.recognise();
    this.revision.increment();
  }

  /** The title without the words that give it its date, as far as they are known. */
  get titleWithoutDates(): string {
    const { text } = this;
    const title = this.form.settings.aiStripDateFromTitle ? stripRecognisedTokens(text, this.spans) : text;
    return collapseLineBreaks(title).trim();
  }

  /** The title to store. Ask for it before the dates: it first reads what an input method has not handed over yet. */
  parsedInputTitle(): string {
    this.recognise();
    return this.titleWithoutDates;
  }

  /** Keeps dates that were drawn on the calendar: no word changes them. */
  keepDates(): void {
    for (const field of dateFields) this.setByHand.add(field);
  }

  /** Begins with the next item, once the form is empty again. */
  startAfresh(): void {
    this.beginAnew();
    this.setText('');
  }

  /** Called when the form has got other first dates. */
  beginAnew(): void {
    this.before = this.form.dates();
    this.lastTyped = this.before;
    this.seen = this.before;
    this.setByHand.clear();
    this.hasFilled = false;
  }

  /** Goes on with the title of another form, once its dates were taken over. */
  takeOver(other: SmartDateTextController): void {
    other.noticePicks();
    this.typedText = other.typedText;
    this.recognisedText = other.recognisedText;
    this.recognition = other.recognition;
    this.typedAt = other.typedAt;
    this.hasFilled = other.hasFilled;
    for (const field of other.setByHand) this.setByHand.add(field);
    this.seen = this.form.dates();
    this.lastTyped = this.seen;
    this.revision.increment();
  }

  private recognise(now = this.form.clock.now): void {
    const { text, recognisedText, recognition: earlier } = this;
    if (text === recognisedText) return;
    const isEnabled = this.form.settings.aiSmartDateParseEnabled;
    if (isEnabled) this.noticePicks();
    try {
      this.recognition = isEnabled ? this.read(text, now) : nothingRecognised;
    } catch (error) {
      // A text that cannot be read must cost nobody a key.
      console.error('[SmartDateTextController]', error);
      return;
    }
    this.recognisedText = text;
    if (!isEnabled) return;

    const isTidied =
      !this.form.isBar && isDeletion(recognisedText, text) && hasOtherText(recognisedText, earlier);
    if (this.recognition.result.start) this.fill(this.recognition, isTidied);
    else if (this.hasFilled && (text === '' || earlier.result.start))
      this.fill(null, isTidied && text !== '');
  }

  /**
   * Fills in the dates of the form. What the words do not say is as it was before them; while they are being deleted,
   * as they last said it.
   */
  private fill(words: DateRecognition | null, isTidied: boolean): void {
    const rest = isTidied ? this.lastTyped : this.before;
    const filled = fillDates(this.seen, this.setByHand, words, rest, isTidied);
    const hadTimes = rest.start && !rest.allDay;
    const hasNoLength = this.form.hasMoments && !hadTimes && !this.setByHand.has('length');
    const dates = words && hasNoLength ? withoutLength(filled, words) : filled;
    const hasNoTime = !isTidied && !this.setByHand.has('time') && words && !namesTime(words);
    this.form.onRecognised(hasNoTime ? this.withoutTime(dates) : dates);
    this.seen = this.form.dates();
    this.hasFilled = words !== null || isTidied;
    if (!isTidied) this.lastTyped = this.seen;
  }

  private withoutTime(dates: FormDates): FormDates {
    const { start, end, recurrence } = dates;
    if (!start || !end) return dates;
    if (this.form.isBar || this.form.hasWholeDays) {
      return { ...dates, allDay: true, start: start.date, end: start.with({ hour: 23, minute: 59 }) };
    }
    // The hour of a form that was opened late is none for other days: nobody means 23:00 by 下周三.
    const isAtNight = start.hour < 7 || start.hour > 20;
    const isToday = !recurrence && start.isSameDay(this.typedAt);
    if (dates.allDay || !this.before.start || !isAtNight || isToday) return dates;
    const daytime = start.date.with({ hour: recurrence ? 20 : 9 });
    return { ...dates, start: daytime, end: daytime.add(end.since(start)) };
  }

  private noticePicks(): void {
    const dates = this.form.dates();
    const { startTimezone } = dates;
    const isSameZone = saysSame('zone', this.seen, dates);
    // Another zone alone sets no time.
    const moved = isSameZone ? dateFields : changedDateFields(inZone(this.seen, startTimezone), dates);
    for (const field of changedDateFields(this.seen, dates)) {
      if (field === 'zone' || moved.includes(field)) this.setByHand.add(field);
    }
    if (!isSameZone) {
      this.before = inZone(this.before, startTimezone);
      this.lastTyped = dates;
    }
    this.seen = dates;
  }

  private read(text: string, now: DateTime): DateRecognition {
    const recognition = this.readAt(text, this.typedAt);
    const isSameDay = dayWords(text, recognition) === dayWords(this.recognisedText, this.recognition);
    if (isSameDay && this.recognition.result.start) return recognition;
    this.typedAt = now;
    return this.readAt(text, this.typedAt);
  }

  /**
   * Reads a text for the day that the form shows. Whoever looks at a day months away means it by 晚上9点, but not as the
   * first one of 每天晚上9点.
   */
  private readAt(text: string, moment: DateTime): DateRecognition {
    if (this.form.read) return this.form.read(text, moment);
    const { startTimezone: zone } = this.before;
    // 7点 is in the evening today, and in the morning of the day that was picked.
    const { start } = this.setByHand.has('day') ? this.seen : this.before;
    const place = { firstWeek: this.form.firstWeek?.(text), zone };
    const read = (someDay?: DateTime) => recogniseDateText(text, moment, { ...place, someDay });
    const recognition = read(start?.date);
    return recognition.result.recurrence ? read() : recognition;
  }
}

function namesTime({ spans }: DateRecognition): boolean {
  return spans.some(span => span.fields.includes('time'));
}

/** Takes away an end that nobody has said: the reading of a single time ends an hour later. */
function withoutLength(dates: FormDates, { spans }: DateRecognition): FormDates {
  const hasLength = dates.allDay || spans.some(span => span.fields.includes('length'));
  return hasLength ? dates : { ...dates, end: dates.start };
}

function dayWords(text: string, { spans }: DateRecognition): string {
  return spans
    .filter(span => span.fields.includes('day'))
    .map(span => text.slice(span.start, span.end))
    .join();
}

function hasOtherText(text: string, { spans }: DateRecognition): boolean {
  const wordsLength = spans.reduce((length, { start, end }) => length + end - start, 0);
  return text.replace(/\s/g, '').length > wordsLength;
}
