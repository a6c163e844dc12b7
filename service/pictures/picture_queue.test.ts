import { expect, test, vi } from 'vitest';
import { PictureQueue } from './picture_queue.ts';
import type { PictureWord } from './picture_reader.ts';

const place = [0, 0] as const;
const four = [place, place, place, place] as const;
const word = (words: string): PictureWord => ({ words, corners: four, edges: four });

/** A queue whose processes finish when they are told. The log names a picture by its first byte. */
function startQueue() {
  const log: string[] = [];
  let finish = (_: readonly PictureWord[] | null) => {};
  let count = 0;
  const queue = new PictureQueue({
    isReady: () => true,
    start() {
      const name = `process ${++count}`;
      return {
        read(picture) {
          log.push(`${name} reads ${picture[0]}`);
          return new Promise(resolve => {
            finish = resolve;
          });
        },
        end: () => void log.push(`${name} ends`),
      };
    },
  });
  const read = (picture: number, signal = new AbortController().signal) =>
    queue.read(Uint8Array.of(picture), signal).then(
      words => words[0]?.words,
      error => error.text ?? error.name,
    );
  return { log, read, finish: (text: string | null) => finish(text === null ? null : [word(text)]) };
}

test('pictures are read one after the other, and the process ends two minutes after the last', async () => {
  vi.useFakeTimers();
  const { log, read, finish } = startQueue();
  const gone = new AbortController();
  const answers = [read(1), read(2, gone.signal), read(3)];
  await vi.advanceTimersByTimeAsync(0);
  expect(log).toEqual(['process 1 reads 1']);
  gone.abort();
  finish('一');
  await vi.advanceTimersByTimeAsync(0);
  finish('三');
  expect(await Promise.all(answers)).toEqual(['一', 'AbortError', '三']);
  // The words are kept, as apps ask for the table and for the words of a picture.
  expect(await read(1)).toBe('一');
  await vi.advanceTimersByTimeAsync(119_000);
  expect(log).toEqual(['process 1 reads 1', 'process 1 reads 3']);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(log.at(-1)).toBe('process 1 ends');
});

test('a picture that takes too long, or that nobody waits for, holds up no other one', async () => {
  vi.useFakeTimers();
  const { log, read, finish } = startQueue();
  const [slow, next] = [read(1), read(2)];
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await slow).toBe('请求超时，请稍后重试。');
  expect(log).toEqual(['process 1 reads 1', 'process 1 ends', 'process 2 reads 2']);
  finish(null);
  expect(await next).toBe('图片无法读取，请重新选择。');

  const gone = new AbortController();
  void read(3, gone.signal);
  await vi.advanceTimersByTimeAsync(0);
  gone.abort();
  await vi.advanceTimersByTimeAsync(0);
  expect(log.slice(3)).toEqual(['process 2 ends', 'process 3 reads 3', 'process 3 ends']);
});
