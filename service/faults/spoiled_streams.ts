import type { Line } from '../web/open_answer.ts';

export interface SpoilStreamOptions {
  /** Of `pieces`: the bytes of each. Of `cut`: how many of them arrive. */
  readonly size?: number;
  /** Of `pieces`: lines end as on Windows. */
  readonly hasReturns?: boolean;
  /** Of `cut`: the service says first that it has failed. */
  readonly errcode?: number;
}

export type SpoilStream = (line: Line, options: SpoilStreamOptions) => Line;

const done = 'data: [DONE]\n\n';

/** What it makes of the line on which an answer comes piece by piece. */
export const streamSpoilers = {
  /** Cut anywhere, also within a character. */
  pieces: (line, { size = 1, hasReturns }) => ({
    ...line,
    send(text) {
      const bytes = Buffer.from(hasReturns ? String(text).replaceAll('\n', '\r\n') : text);
      for (let start = 0; start < bytes.length; start += size) line.send(bytes.subarray(start, start + size));
    },
  }),

  /** The head, and at most signs of life. */
  silent: line => ({ ...line, send: text => String(text).startsWith(':') && line.send(text), end() {} }),

  /** The connection breaks within the answer. */
  cut(line, { size = 1, errcode }) {
    let left = size;
    return {
      ...line,
      send(text) {
        if (!String(text).startsWith(':')) left--;
        if (left >= 0) return line.send(text);
        const error = { errcode, errmsg: '没有得到可用的回答，请换个说法再试。' };
        if (errcode !== undefined) line.send(`data: ${JSON.stringify({ error })}\n\n`);
        line.cut();
      },
      end() {},
    };
  },

  no_done: line => ({ ...line, send: text => text !== done && line.send(text) }),

  after_done: line => ({
    ...line,
    send: text => line.send(text === done ? `${done}${done}data: more\n\n` : text),
  }),

  /** JSON without "data:", among lines that only servers understand. */
  bare: line => ({
    ...line,
    send: text => line.send(`event: message\nid: 1\n\n: comment\n\n${String(text).replace('data: ', '')}`),
  }),
} satisfies Record<string, SpoilStream>;
