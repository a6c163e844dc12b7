import type { Color } from '../look/color.ts';

/** A tag as the picker and the chips show it, whatever it belongs to. */
export interface TagPickerItem {
  /** The id of the tag. Where tags have none, its name. */
  readonly key: string;
  /** The keys of other stored tags with the same name: one chip stands for all of them. */
  readonly otherKeys?: readonly string[] | undefined;
  readonly label: string;
  /** How many items carry the tag. */
  readonly count?: number | undefined;
  readonly color?: Color | null | undefined;
  /** Whether the tag is chosen. Undefined where tags are not chosen. */
  readonly selected?: boolean | undefined;
}

export function keysOf({ key, otherKeys = [] }: TagPickerItem): readonly string[] {
  return [key, ...otherKeys];
}
