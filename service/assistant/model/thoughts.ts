/**
 * Holds back the start of a stream until it is clear whether it opens with a thought, then passes
 * on the rest.
 */
const [start, end] = ['<think>', '</think>'];

/** Leaves out what some models think aloud before they answer. */
export async function* withoutThoughts(pieces: AsyncIterable<string>): AsyncGenerator<string> {
  let head: string | null = '';
  for await (const piece of pieces) {
    if (head === null) {
      yield piece;
      continue;
    }
    head = (head + piece).trimStart();
    // Also true for a beginning such as "<th", which the next piece may complete.
    const isOpen = start.startsWith(head.slice(0, start.length));
    if (isOpen && !head.includes(end)) continue;
    const answer: string = isOpen ? head.slice(head.indexOf(end) + end.length).trimStart() : head;
    head = answer === '' ? '' : null;
    if (answer !== '') yield answer;
  }
  // A lone "<th" is given after all; an unfinished thought is dropped.
  if (head && !head.startsWith(start)) yield head;
}
