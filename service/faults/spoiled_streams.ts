import type { Line } from '../web/open_answer.ts';

export interface SpoilStreamOptions {
  /** For `pieces`: the bytes of each. For `cut`: how many pieces arrive. */
  readonly size?: number;
  /** For `pieces`: lines end as on Windows. */
  readonly hasReturns?: boolean;
  /** For `cut`: the service says first that it has failed. */
  readonly errcode?: number;
}

export type SpoilStream = (line: Line, options: SpoilStreamOptions) => Line;

const done = 'data: [DONE]\n\n';

/** Each spoils the line on which an answer comes piece by piece. */
export const streamSpoilers = {
  /** Cuts the text anywhere, also within a character. */
  pieces: (line, { size = 1, hasReturns }) => ({
    ...line,
    send(text) {
      const bytes = Buffer.from(hasReturns ? String(text).replaceAll('\n', '\r\n') : text);
      for (let start = 0; start < bytes.length; start += size) line.send(bytes.subarray(start, start + size));
    },
  }),

  /** Sends only the head, and signs of life. */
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

  /** Sends JSON without "data:", among lines that only servers understand. */
  bare: line => ({
    ...line,
    send: text => line.send(`event: message\nid: 1\n\n: comment\n\n${String(text).replace('data: ', '')}`),
  }),
} satisfies Record<string, SpoilStream>;
