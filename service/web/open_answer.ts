import type { ServerResponse } from 'node:http';

/** What a handler gives when the answer is to stay open. */
export class OpenAnswer {
  constructor(
    /** Takes the line to the device as soon as it is there. */
    readonly begin: (line: Line) => void,
  ) {}
}

export interface Line {
  send(text: string | Uint8Array): void;
  end(): void;
  /** Breaks the answer off, so that nobody takes it for whole. */
  cut(): void;
  /** Calls once the line has ended, whoever has ended it. */
  onEnd(call: () => void): void;
}

export function openLine(response: ServerResponse): Line {
  response.writeHead(200, {
    'content-type': 'text/event-stream; charset=utf-8',
    'cache-control': 'no-store',
    // A proxy would keep it until there is more.
    'x-accel-buffering': 'no',
  });
  return {
    send: text => {
      // The line may have ended before anybody hears of that: a text would then bring down the service.
      if (!response.writableEnded) response.write(text);
    },
    end: () => void response.end(),
    // What was sent before still arrives.
    cut: () => void response.write('', () => response.destroy()),
    onEnd: call => void response.once('close', call),
  };
}
