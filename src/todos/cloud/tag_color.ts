import { textHash } from '../../base/text/text_hash.ts';

const colors = [
  0xffde584d, 0xfff58b2a, 0xff3eabfb, 0xff72b7f2, 0xffa2adbc, 0xff4caf50, 0xffe91e63, 0xff9c27b0,
] as const;

/** A colour for a tag of which the cloud only knows the name: the same on each device. */
export function tagColorForName(name: string): number {
  return colors[textHash(name) % colors.length] ?? colors[0];
}
