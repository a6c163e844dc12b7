import type { IcsComponent } from '../../../calendar_core/ics/components.ts';
import { icsLines } from '../../../calendar_core/ics/content_lines.ts';
import { writeFoldedLine } from '../write/folded_lines.ts';

/** A line with all its folds, the breaks between them and those behind it. */
const foldedLine = /[^\r\n]+(?:[\r\n]+[ \t][^\r\n]*)*[\r\n]*/g;

interface Line {
  /** The line as the file has it, folded and with its breaks. */
  readonly raw: string;
  readonly text: string;
}

/** A component of a calendar file that can be changed, and writes all else as it was: order, folds, unknown lines. */
export class IcsBlock implements IcsComponent {
  private constructor(
    readonly name: string,
    private readonly begin: string,
    private content: (Line | IcsBlock)[] = [],
    private end = '',
  ) {}

  /** Reads a text. The components lie in the one that is given. */
  static read(text: string): IcsBlock {
    const whole = new IcsBlock('', /^[\r\n]*/.exec(text)?.[0] ?? '');
    const open = [whole];
    for (const [raw] of text.matchAll(foldedLine)) {
      const line = { raw, text: [...icsLines(raw)].join('') };
      const [, boundary = '', component = ''] = /^\s*(BEGIN|END):\s*([\w-]+)\s*$/i.exec(line.text) ?? [];
      const name = component.toUpperCase();
      const outer = open.at(-1) ?? whole;
      if (boundary.toUpperCase() === 'BEGIN') {
        const begun = new IcsBlock(name, raw);
        outer.content.push(begun);
        open.push(begun);
      } else if (boundary !== '' && outer.name === name) {
        outer.end = raw;
        open.pop();
      } else {
        outer.content.push(line);
      }
    }
    return whole;
  }

  /** Its own lines, unfolded, without those of its parts. */
  get lines(): string[] {
    return this.content.flatMap(one => (one instanceof IcsBlock ? [] : one.text));
  }

  get parts(): IcsBlock[] {
    return this.content.filter(one => one instanceof IcsBlock);
  }

  /** The lines of a property, unfolded. */
  linesOf(name: string): readonly string[] {
    return this.lines.filter(line => isNamed(line, name));
  }

  /** Replaces all lines of a property. The new ones take their place, or stand behind the other properties. */
  setLines(name: string, lines: readonly string[]): void {
    const isOld = (one: Line | IcsBlock) => !(one instanceof IcsBlock) && isNamed(one.text, name);
    const first = this.content.findIndex(isOld);
    const last = this.content.findLastIndex(one => !(one instanceof IcsBlock));
    const place = first < 0 ? last + 1 : first;
    const kept = this.content.filter(one => !isOld(one));
    kept.splice(place, 0, ...lines.map(line => this.folded(line)));
    this.content = kept;
  }

  /** Adds a line behind the others of its name. */
  addLine(name: string, line: string): void {
    const last = this.content.findLastIndex(one => !(one instanceof IcsBlock) && isNamed(one.text, name));
    if (last < 0) this.setLines(name, [line]);
    else this.content.splice(last + 1, 0, this.folded(line));
  }

  /** Adds a component before another one, else as the last. */
  addPart(part: IcsBlock, before: IcsBlock | null = null): void {
    const place = before ? this.content.indexOf(before) : this.content.length;
    this.content.splice(place, 0, part);
  }

  removeParts(isRemoved: (part: IcsBlock) => boolean): void {
    this.content = this.content.filter(one => !(one instanceof IcsBlock && isRemoved(one)));
  }

  copy(): IcsBlock {
    const content = this.content.map(one => (one instanceof IcsBlock ? one.copy() : one));
    return new IcsBlock(this.name, this.begin, content, this.end);
  }

  toString(): string {
    const content = this.content.map(one => (one instanceof IcsBlock ? one.toString() : one.raw));
    return this.begin + content.join('') + this.end;
  }

  private folded(text: string): Line {
    const lines: string[] = [];
    writeFoldedLine(lines, text);
    const lineBreak = /\r?\n/.exec(this.begin)?.[0] ?? '\r\n';
    return { raw: lines.map(one => one + lineBreak).join(''), text };
  }
}

function isNamed(line: string, name: string): boolean {
  return /[;:]/.test(line[name.length] ?? '') && line.slice(0, name.length).toUpperCase() === name;
}
