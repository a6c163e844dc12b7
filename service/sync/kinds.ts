import { type SyncDataType, syncDataTypeCodes } from '../../src/app_state/enumerations.ts';
import { wireNameOf } from '../../src/cloud/sync_scopes.ts';
import { Refusal } from '../web/refusal.ts';

export const codes = syncDataTypeCodes;

/** One kind of data that devices share. */
export interface Kind {
  readonly code: number;
  /** What the names of its fields begin with, in requests and answers. */
  readonly name: string;
  /**
   * Whether the `client_id` is the number of a row on one device: another device has a row of that number, too. For all
   * other kinds it names the item itself.
   */
  readonly isNumbered: boolean;
  /** What its groups hold. Null: it has no groups. */
  readonly members: string | null;
}

const unknownKind = -19;
const numbered: readonly number[] = [codes.record, codes.arrange, codes.note];
const members: Readonly<Record<number, string>> = {
  [codes.noteGroup]: 'note',
  [codes.recordGroup]: 'record_category',
  [codes.recordTag]: 'record_category',
};

export const kinds: readonly Kind[] = Object.entries(codes).map(([type, code]) => ({
  code,
  name: wireNameOf(type as SyncDataType),
  isNumbered: numbered.includes(code),
  members: members[code] ?? null,
}));

export function kindOf(code: number): Kind {
  const kind = kinds.find(known => known.code === code);
  if (!kind) throw new Refusal(unknownKind);
  return kind;
}
