import { textHash } from '../../base/text/text_hash.ts';
import type { Color } from '../../ui_common/look/color.ts';

const tagColors: readonly Color[] = [
  0xff2586f7, 0xff43a955, 0xffb452c6, 0xffea8a25, 0xffe25575, 0xff22a2a4, 0xff778494, 0xffd2a522,
];

/** Tags of trackers have no colour of their own. The same name always gets the same one, on each device. */
export function tagColorFor(name: string): Color {
  return tagColors[textHash(name) % tagColors.length] as Color;
}
