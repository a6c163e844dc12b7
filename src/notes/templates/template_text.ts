import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';

/** The lines that a note begins with. */
export interface TemplateText {
  /** The first line of the note, and what its title begins with. */
  readonly name: string;
  readonly subtitle: string;
  /** `{{date}}` and `{{weekday}}` stand for the day on which the note is made. */
  readonly fields: readonly string[];
  readonly sections: readonly TemplateSection[];
}

interface TemplateSection {
  readonly heading: string;
  readonly items: readonly string[];
}

/**
 * The fields of a new note with this text. One that speaks of its day is named after it, and stands on it in the
 * calendar.
 */
export function fieldsOfTemplate(template: TemplateText, today: DateTime) {
  const isOfDay = template.fields.some(field => field.includes('{{date}}'));
  const { year, month, day } = today;
  const content = bodyOf(template)
    .replaceAll('{{date}}', today.formatDateKey())
    .replaceAll('{{weekday}}', weekdayLabel(today.weekday, '星期'));
  const title = isOfDay ? `${template.name} ${monthDayText(today)}` : template.name;
  return { title, content, colorValue: 0, ...(isOfDay && { year, month, day }) };
}

function bodyOf({ name, subtitle, fields, sections }: TemplateText): string {
  const text = (line: string) => paragraph(line, 'font-size:14px;');
  return [
    paragraph(name, 'font-size:24px;font-weight:bold;'),
    paragraph(subtitle, 'font-size:14px;font-style:italic;'),
    emptyLine,
    ...fields.map(text),
    ...sections.flatMap(({ heading, items }) => [
      emptyLine,
      paragraph(heading, 'font-size:16px;font-weight:bold;'),
      ...items.map(text),
    ]),
  ].join('');
}

const emptyLine = '<p></p>';

function paragraph(line: string, style: string): string {
  return `<p><span style="${style}">${line}</span></p>`;
}
