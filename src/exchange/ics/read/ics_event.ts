import type { IcsComponent } from '../../../calendar_core/ics/components.ts';
import {
  type IcsDateValue,
  icsDateValues,
  valueAfterParameters,
} from '../../../calendar_core/ics/properties.ts';

/** The lines that are needed. A large file has ten times as many, which need not be kept. */
const readLine =
  /^(?:(?:UID|SEQUENCE|SUMMARY|DESCRIPTION|LOCATION|STATUS|LAST-MODIFIED|DTSTAMP|DTSTART|DTEND|DURATION|RECURRENCE-ID|RRULE|EXRULE|RDATE|EXDATE|ATTENDEE)[;:]|(?:ATTACH|URL|CONFERENCE|X-GOOGLE-CONFERENCE)[^:]*:https?:)/i;

/** A VEVENT as its lines have it. */
export class IcsEvent {
  private readonly lines: readonly string[];
  /** The lines of each alarm. */
  readonly alarms: readonly (readonly string[])[];
  /** Empty when it has none. */
  readonly uid: string;
  /** For a changed or cancelled day: the day of the series that it replaces. */
  readonly recurrenceId: IcsDateValue | null;
  /** Whether the change holds for all later days as well. */
  readonly isForFuture: boolean;

  constructor({ lines, parts }: IcsComponent) {
    this.lines = lines.filter(line => readLine.test(line));
    this.alarms = parts.filter(({ name }) => name === 'VALARM').map(alarm => alarm.lines);
    this.uid = this.text('UID');
    this.recurrenceId = this.date('RECURRENCE-ID');
    this.isForFuture =
      this.recurrenceId !== null &&
      this.lines.some(line => /^RECURRENCE-ID;[^:]*RANGE="?THISANDFUTURE/i.test(line));
  }

  get isCancelled(): boolean {
    return this.text('STATUS').toUpperCase() === 'CANCELLED';
  }

  /** The value of a property, trimmed; empty when it has none. */
  text(name: string): string {
    const line = this.lines.find(line => isNamed(line, name));
    return line === undefined ? '' : valueAfterParameters(line);
  }

  /** The values of all lines of that name that say something. */
  texts(name: string): readonly string[] {
    return this.lines
      .filter(line => isNamed(line, name))
      .map(valueAfterParameters)
      .filter(text => text !== '');
  }

  /** The guests by their names, or else their addresses. */
  get guests(): readonly string[] {
    return this.lines
      .filter(line => isNamed(line, 'ATTENDEE'))
      .flatMap(line => {
        const [, quoted, plain] = /;CN=(?:"([^"]*)"|([^;:]*))/i.exec(line) ?? [];
        return (quoted ?? plain)?.trim() || valueAfterParameters(line).replace(/^mailto:/i, '') || [];
      });
  }

  date(name: string): IcsDateValue | null {
    return this.dates(name)[0] ?? null;
  }

  /** The dates in all lines of that name. */
  dates(name: string): readonly IcsDateValue[] {
    return this.lines
      .filter(line => isNamed(line, name))
      .flatMap(icsDateValues)
      .filter(({ dt }) => dt !== '');
  }
}

function isNamed(line: string, name: string): boolean {
  const next = line[name.length];
  return (next === ':' || next === ';') && line.slice(0, name.length).toUpperCase() === name;
}
