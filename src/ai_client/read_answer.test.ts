/*
 * Feeds made-up byte streams through `readAnswer` and compares the pieces that come out: one test
 * moves a cut through a whole stream, the other runs a table of answers.
 */
import { expect, test } from 'vitest';
import { readAnswer } from './read_answer.ts';

async function read(...parts: readonly (string | Uint8Array)[]): Promise<readonly string[]> {
  async function* body() {
    // Bytes pass unchanged, so a part may end in the middle of a character.
    for (const part of parts) yield typeof part === 'string' ? new TextEncoder().encode(part) : part;
  }
  const pieces: string[] = [];
  for await (const piece of readAnswer(body())) pieces.push(piece);
  return pieces;
}

/**
 * JSON escapes line breaks in the content, so a piece of two cannot end its event early.
 */
const deltaOf = (content: string) => JSON.stringify({ choices: [{ delta: { content } }] });

test('it does not matter where an answer is cut', async () => {
  const text = `data: ${deltaOf('你好')}\r\n\r\n: wait\n\ndata: ${deltaOf('\n\n')}\n\ndata: ${deltaOf('😀')}\n\ndata: [DONE]\n\n`;
  const bytes = new TextEncoder().encode(text);
  // Cuts also fall inside 😀 and between \r and \n; at both ends one part is empty.
  for (let cut = 0; cut <= bytes.length; cut++) {
    const pieces = await read(bytes.subarray(0, cut), bytes.subarray(cut));
    expect([cut, pieces]).toEqual([cut, ['你好', '\n\n', '😀']]);
  }
});

test('each form that a service may speak is understood', async () => {
  // In the first row two data lines join into one JSON text; in the last, [DONE] stops the reading
  // before "late".
  const table: readonly [string, readonly string[]][] = [
    [`data: {"choices":\ndata: [{"message":{"content":"好"}}]}`, ['好']],
    ['{"result":"好"}', ['好']],
    ['{"output":{"text":"好"}}\n\n{"result":" "}', ['好', ' ']],
    ['没有格式的文字', ['没有格式的文字']],
    // The first place that holds anything counts.
    ['data: {"choices":[{"delta":{"content":""}}],"result":"好"}', []],
    ['data: {"choices":[],"usage":{"total_tokens":9}}', []],
    ['event: ping\nid: 7\n\ndata:[DONE]\n\ndata: {"result":"late"}', []],
  ];
  for (const [text, pieces] of table) expect([text, await read(text)]).toEqual([text, pieces]);
});
