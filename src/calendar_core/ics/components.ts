import { icsLines } from './content_lines.ts';

/** A part of a calendar file, such as an event. */
export interface IcsComponent {
  /** The name in upper case: VEVENT */
  readonly name: string;
  /** The lines of the component itself, without those of its parts. */
  readonly lines: string[];
  /** The components nested in this one, such as the alarms of an event. */
  readonly parts: IcsComponent[];
}

/** Components that stand alone, never as parts of another one. */
const ownComponents = new Set(['VCALENDAR', 'VEVENT', 'VTIMEZONE']);

/**
 * The components of a file, one after the other. In damaged files END lines are missing or too many: then a component
 * ends where the next one of its kind begins, or the calendar ends. One in which the file breaks off is left out.
 */
export function* icsComponents(text: string): Generator<IcsComponent, void> {
  const open: IcsComponent[] = [];
  for (const line of icsLines(text)) {
    // A byte-order mark counts as a blank, too.
    const [, boundary, component] = /^\s*(BEGIN|END):\s*([\w-]+)\s*$/i.exec(line) ?? [];
    if (boundary === undefined || component === undefined) {
      open.at(-1)?.lines.push(line);
      continue;
    }
    const name = component.toUpperCase();
    const level = ownComponents.has(name) ? 0 : open.findLastIndex(outer => outer.name === name);
    if (level >= 0) {
      const [outermost] = open.splice(level);
      if (level === 0 && outermost) yield outermost;
    }
    if (boundary.toUpperCase() === 'END') continue;
    const begun = { name, lines: [], parts: [] };
    open.at(-1)?.parts.push(begun);
    open.push(begun);
  }
}

/** The component as a text of its own. */
export function icsComponentText({ name, lines, parts }: IcsComponent): string {
  return [`BEGIN:${name}`, ...lines, ...parts.map(icsComponentText), `END:${name}`].join('\r\n');
}
