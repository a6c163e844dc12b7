import type { Color } from '../look/color.ts';

/** A tag as the picker and the chips show it, whatever it belongs to. */
export interface TagPickerItem {
  /** Its id. Where tags have none, their name. */
  readonly key: string;
  /** Of other stored tags with the same name: one chip stands for all of them. */
  readonly otherKeys?: readonly string[] | undefined;
  readonly label: string;
  /** How many carry it. */
  readonly count?: number | undefined;
  readonly color?: Color | null | undefined;
  /** Undefined where tags are not chosen. */
  readonly selected?: boolean | undefined;
}

export function keysOf({ key, otherKeys = [] }: TagPickerItem): readonly string[] {
  return [key, ...otherKeys];
}
