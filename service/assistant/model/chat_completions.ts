import { readEvents } from '../../../src/ai_client/read_answer.ts';
import { isJsonObject } from '../../../src/base/text/json_object.ts';
import { keyRefused, modelAway, noUsableAnswer } from '../refusals.ts';

export interface ModelSettings {
  /** Without a slash at its end. */
  readonly url: string;
  readonly key?: string | undefined;
  readonly name?: string | undefined;
  /** How many tokens the model can keep in mind. */
  readonly context: number;
}

export interface Message {
  readonly role: 'system' | 'user' | 'assistant';
  readonly content: string;
}

interface Piece {
  readonly text: string;
  /** Whether the model had more to say. */
  readonly isCutShort: boolean;
}

/** Any server that speaks "chat completions". */
export class ChatCompletions {
  /** Some servers refuse a request that tells the form of the answer. */
  private knowsForms = true;

  constructor(private readonly settings: ModelSettings) {}

  /** The whole answer, in the form of the schema where the server can see to that. */
  async ask(messages: readonly Message[], schema: object, signal: AbortSignal): Promise<Piece> {
    const body = { messages, temperature: 0 };
    const format = { type: 'json_schema', json_schema: { name: 'answer', schema } };
    let response = await this.send(this.knowsForms ? { ...body, response_format: format } : body, signal);
    if (/^(?:400|415|422|501)$/.test(String(response.status)) && this.knowsForms) {
      response = await this.send(body, signal);
      // When it is refused again, the form was not the reason.
      this.knowsForms = !response.ok;
    }
    return pieceOf(await checked(response).json(), 'message');
  }

  async *stream(
    messages: readonly Message[],
    temperature: number,
    signal: AbortSignal,
  ): AsyncGenerator<Piece> {
    const response = checked(await this.send({ messages, temperature, stream: true }, signal));
    if (!response.body) throw noUsableAnswer();
    const events = readEvents(untilAway(response.body, signal));
    for await (const event of events) yield pieceOf(JSON.parse(event), 'delta');
  }

  private send(body: object, signal: AbortSignal): Promise<Response> {
    const { url, key, name } = this.settings;
    return fetch(`${url}/chat/completions`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
      body: JSON.stringify({ ...(name && { model: name }), ...body }),
      // The key is for this address alone.
      redirect: 'error',
      signal,
    }).catch(error => {
      throw signal.aborted ? error : modelAway();
    });
  }
}

/** Passes on what the model sends. Its connection may break off in the middle of an answer. */
async function* untilAway(body: AsyncIterable<Uint8Array>, signal: AbortSignal): AsyncGenerator<Uint8Array> {
  try {
    yield* body;
  } catch (error) {
    throw signal.aborted ? error : modelAway();
  }
}

function checked(response: Response): Response {
  // The text of a failure is not passed on: it may quote what the user has asked.
  if (response.status === 401 || response.status === 403) throw keyRefused();
  if (!response.ok) throw noUsableAnswer();
  return response;
}

/** Reads the text of an answer. What the model has thought stands elsewhere, and is left out. */
function pieceOf(answer: unknown, part: 'message' | 'delta'): Piece {
  if (!isJsonObject(answer) || answer.error) throw noUsableAnswer();
  const choice: unknown = Array.isArray(answer.choices) ? answer.choices[0] : null;
  const holder = isJsonObject(choice) ? choice[part] : null;
  const text = isJsonObject(holder) && typeof holder.content === 'string' ? holder.content : '';
  return { text, isCutShort: isJsonObject(choice) && choice.finish_reason === 'length' };
}
