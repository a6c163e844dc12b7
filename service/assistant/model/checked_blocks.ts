import { isJsonObject, type JsonObject } from '../../../src/base/text/json_object.ts';

const fence = '```';

/**
 * Passes on the text as it comes. Blocks of JSON for the app wait until they are complete, and wrong ones are left out.
 */
export async function* withCheckedBlocks(
  pieces: AsyncIterable<string>,
  isRight: (block: JsonObject) => boolean,
): AsyncGenerator<string> {
  let held = '';
  for await (const piece of pieces) {
    held += piece;
    while (held !== '') {
      const start = held.indexOf(fence);
      if (start !== 0) {
        // A fence may come in two pieces.
        const ready = start > 0 ? start : held.length - (/`{1,2}$/.exec(held)?.[0].length ?? 0);
        if (ready > 0) yield held.slice(0, ready);
        held = held.slice(ready);
        if (start < 0) break;
        continue;
      }
      const end = held.indexOf(fence, fence.length);
      if (end < 0) break;
      const block = held.slice(0, end + fence.length);
      held = held.slice(block.length);
      if (isBlockRight(block, isRight)) yield block;
    }
  }
  if (held !== '' && !held.startsWith(fence)) yield held;
}

function isBlockRight(block: string, isRight: (value: JsonObject) => boolean): boolean {
  const [, kind, text = ''] = /^```(json|chart)\s([\s\S]*)```$/.exec(block) ?? [];
  if (!kind) return true;
  try {
    const value: unknown = JSON.parse(text);
    return isJsonObject(value) && isRight(value);
  } catch {
    return false;
  }
}
