import { Parser } from 'htmlparser2';

interface Part {
  readonly parts: Part[];
  /** The id of a part that is drawn once more here. */
  readonly repeats: string | undefined;
  size: number;
}

/** As many elements as a browser draws within a second. */
const mostElements = 20_000;

/**
 * Whether a drawing (SVG) has more elements than the window can draw without standing still. A few lines are enough: they
 * can repeat a part that repeats another, and so on.
 */
export function isEndlessDrawing(svg: string): boolean {
  const whole: Part = { parts: [], repeats: undefined, size: 0 };
  const open = [whole];
  const named = new Map<string, Part>();
  const parser = new Parser(
    {
      onopentag(_, { id, ...attributes }) {
        const [, address] = Object.entries(attributes).find(([name]) => /^(\w+:)?href$/.test(name)) ?? [];
        const part: Part = { parts: [], repeats: address?.trim().slice(1), size: 0 };
        open.at(-1)?.parts.push(part);
        open.push(part);
        if (id && !named.has(id)) named.set(id, part);
      },
      onclosetag: () => void open.pop(),
    },
    { xmlMode: true },
  );
  parser.end(svg);

  function sizeOf(part: Part): number {
    if (part.size > 0) return part.size;
    // A part that repeats itself is not drawn again.
    part.size = 1;
    const repeated = named.get(part.repeats ?? '');
    for (const inner of repeated ? [...part.parts, repeated] : part.parts) part.size += sizeOf(inner);
    return part.size;
  }
  return sizeOf(whole) > mostElements;
}
