import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as textOf } from 'node:stream/consumers';

interface ModelRequest {
  readonly messages: readonly { readonly role: string; readonly content: string }[];
  readonly stream?: boolean;
  readonly response_format?: object;
}

interface ModelAnswer {
  readonly status?: number;
  /** What the model says. A list comes piece by piece, where pieces are asked for. */
  readonly says?: string | readonly string[];
  /** Whether the answer ends at the greatest length that the model gives. */
  readonly isCutShort?: boolean;
  /** Whether the rest of the answer never comes. */
  readonly hangs?: boolean;
  /** Whether the connection breaks off once all of this has been read. */
  readonly breaks?: boolean;
}

/** A language model that says what a test wants. `await using` ends it. */
export class ScriptedModel implements AsyncDisposable {
  readonly requests: ModelRequest[] = [];
  /** How many requests were given up before they were answered. */
  dropped = 0;
  answer: (request: ModelRequest) => ModelAnswer = () => ({});
  private readonly server = createServer(async (incoming, response) => {
    const request: ModelRequest = JSON.parse(await textOf(incoming));
    this.requests.push(request);
    response.on('close', () => {
      if (!response.writableEnded) this.dropped++;
    });
    const answer = this.answer(request);
    response.writeHead(answer.status ?? 200);
    if (request.stream) sendPieces(response, answer);
    else if (!answer.hangs)
      response.end(JSON.stringify(choice('message', [answer.says].flat().join(''), answer)));
  });

  static async start(): Promise<ScriptedModel> {
    const model = new ScriptedModel();
    model.server.listen(0, '127.0.0.1');
    await once(model.server, 'listening');
    return model;
  }

  /** The settings for `TestService.start({ model })`. */
  get settings() {
    const { port } = this.server.address() as AddressInfo;
    return { url: `http://127.0.0.1:${port}/v1`, key: 'secret', name: 'scripted', context: 16_000 };
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.server.closeAllConnections();
    this.server.close();
    await once(this.server, 'close');
  }
}

function sendPieces(response: ServerResponse, answer: ModelAnswer): void {
  for (const piece of [answer.says ?? []].flat()) {
    response.write(`data: ${JSON.stringify(choice('delta', piece))}\n\n`);
  }
  if (answer.breaks) setTimeout(() => response.destroy(), 50);
  if (answer.hangs || answer.breaks) return;
  response.end(`data: ${JSON.stringify(choice('delta', '', answer))}\n\ndata: [DONE]\n\n`);
}

function choice(part: string, content: string, { isCutShort = false }: ModelAnswer = {}): object {
  return { choices: [{ [part]: { content }, finish_reason: isCutShort ? 'length' : null }] };
}
