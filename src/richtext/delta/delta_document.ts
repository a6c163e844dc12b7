import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { sanitizeNoteLinkUrl } from '../../base/text/urls.ts';

/**
 * A part of a document, as the editor has it: text or `{ image: address }`. The attributes of a "\n" are those of the
 * line that it ends.
 */
export interface DeltaOperation {
  readonly insert?: string | JsonObject;
  readonly attributes?: JsonObject;
}

export type DeltaDocument = readonly DeltaOperation[];

/** Builds a document. Neighbours of the same form are joined, as the editor does. */
export class DeltaBuilder {
  readonly #operations: DeltaOperation[] = [];

  get document(): DeltaDocument {
    return this.#operations;
  }

  add(insert: string | JsonObject, attributes: JsonObject = {}): void {
    if (insert === '') return;
    const last = this.#operations.at(-1);
    if (
      typeof insert === 'string' &&
      typeof last?.insert === 'string' &&
      isSame(last.attributes ?? {}, attributes)
    ) {
      this.#operations[this.#operations.length - 1] = { ...last, insert: last.insert + insert };
    } else {
      this.#operations.push(Object.keys(attributes).length === 0 ? { insert } : { insert, attributes });
    }
  }

  /** Ends the last line if it is open: the editor takes no such document. */
  endLastLine(): void {
    const insert = this.#operations.at(-1)?.insert;
    if (typeof insert !== 'string' || !insert.endsWith('\n')) this.add('\n');
  }
}

function isSame(one: JsonObject, other: JsonObject): boolean {
  const names = Object.keys(one);
  return names.length === Object.keys(other).length && names.every(name => one[name] === other[name]);
}

/** The address of the picture that an insert holds, or null. */
export function imageOf(insert: unknown): string | null {
  return isJsonObject(insert) ? sanitizeNoteLinkUrl(insert.image) : null;
}

const isIntegerWithin = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;

const isColor = (value: unknown) => typeof value === 'string' && /^#[\da-f]+$/i.test(value);

const attributeRules = new Map<string, (value: unknown) => boolean>([
  [
    'size',
    value => isIntegerWithin(value, 1, 200) || value === 'small' || value === 'large' || value === 'huge',
  ],
  ['indent', value => isIntegerWithin(value, 0, 8)],
  ['font', value => typeof value === 'string' && !/[;{}]/.test(value) && value.trim() !== ''],
  ['color', isColor],
  ['background', isColor],
  ['header', value => isIntegerWithin(value, 1, 6)],
  ['list', value => value === 'bullet' || value === 'ordered'],
  ['align', value => value === 'center' || value === 'right' || value === 'justify' || value === 'left'],
  ['link', value => typeof value === 'string' && !isScriptAddress(value)],
]);

/** Whether the address would run a script or hold data. Browsers ignore blanks and control characters in a scheme. */
export function isScriptAddress(address: string): boolean {
  return /^(?:javascript|vbscript|data):/i.test(address.slice(0, 200).replace(/[\0-\x20]/g, ''));
}

/** Drops values that a note cannot have: they could smuggle markup into its HTML. */
export function sanitizeAttributes(attributes: unknown): JsonObject {
  if (!isJsonObject(attributes)) return {};
  const kept = Object.entries(attributes).filter(
    ([name, value]) => value !== null && value !== undefined && (attributeRules.get(name)?.(value) ?? true),
  );
  return Object.fromEntries(
    kept.map(([name, value]) => [name, name === 'font' ? String(value).trim() : value]),
  );
}

/** Takes a list of operations from anywhere, also from a stored draft, and keeps what a note can hold. */
export function sanitizeNoteDelta(operations: readonly unknown[]): DeltaDocument {
  const builder = new DeltaBuilder();
  for (const operation of operations) {
    if (!isJsonObject(operation)) continue;
    const { insert, attributes } = operation;
    const image = imageOf(insert);
    if (typeof insert === 'string') {
      builder.add(insert, sanitizeAttributes(attributes));
    } else if (image !== null) {
      const alt = isJsonObject(attributes) ? attributes['image-alt'] : null;
      builder.add({ image }, typeof alt === 'string' && alt !== '' ? { 'image-alt': alt } : {});
    }
  }
  builder.endLastLine();
  return builder.document;
}
