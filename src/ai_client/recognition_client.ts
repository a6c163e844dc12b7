import type { JsonObject } from '../base/text/json_object.ts';
import { parseInteger, textForm } from '../base/text/stored_values.ts';
import type { AssistantService } from '../platform/assistant.ts';
import type { HttpRequest } from '../platform/http.ts';
import { patiently } from './patience.ts';
import { objectOf, ServiceFinder, type ServiceNeeds } from './service_finder.ts';
import { SkillError } from './skill_error.ts';

interface HeldToken {
  readonly text: string;
  /** The service and the user for whom it was fetched. */
  readonly owner: string;
  readonly expiry: number;
}

const longestTokenWait = 15_000;
const longestWait = 35_000;
const thirtyDays = 2_592_000;
/** Codes of answers which say that the token is unknown, or has ended. */
const tokenErrors = [110, 111];

/**
 * Asks the service that reads pictures, or the one that understands speech. They take a token of their own, which the
 * assistant's service hands out.
 */
export class RecognitionClient {
  private readonly finder: ServiceFinder;
  private held: HeldToken | null = null;

  constructor(
    private readonly needs: ServiceNeeds,
    private readonly type: 'ocr' | 'speech',
  ) {
    this.finder = new ServiceFinder(needs);
  }

  /**
   * Sends a request and gives the answer. An answer may say with status 200 that it has failed: then this fails with
   * what it says, or with `failure`. The address of a request begins with its path.
   */
  async ask(
    write: (token: string) => HttpRequest,
    { signal, failure }: { readonly signal: AbortSignal; readonly failure: string },
  ): Promise<JsonObject> {
    let answer = await this.send(write, signal);
    if (tokenErrors.includes(errorCodeOf(answer))) {
      this.held = null;
      answer = await this.send(write, signal);
    }
    if (errorCodeOf(answer) === 0) return answer;
    throw new SkillError('refused', textForm(answer.error_msg ?? answer.err_msg) || failure);
  }

  private async send(write: (token: string) => HttpRequest, signal: AbortSignal): Promise<JsonObject> {
    const { clock, servers } = this.needs.device;
    const { service, token } = await patiently({ clock, signal, longest: longestTokenWait }, async limit => {
      const found = await this.finder.findService(limit);
      return { service: found, token: await this.getToken(found, limit) };
    });
    return patiently({ clock, signal, longest: longestWait }, async limit => {
      const request = write(token);
      const address = this.type === 'ocr' ? servers.pictures : servers.recordings;
      const url = `${address ?? service.address}${request.url}`;
      return objectOf(await this.finder.answered({ method: 'POST', ...request, url, signal: limit }));
    });
  }

  private async getToken({ address, token }: AssistantService, signal: AbortSignal): Promise<string> {
    const { clock } = this.needs.device;
    const owner = `${address} ${token}`;
    if (this.held?.owner === owner && clock.instant <= this.held.expiry) return this.held.text;
    const url = `${address}/1.0/baidu/token?type=${this.type}`;
    const answer = await objectOf(await this.finder.answered({ url, signal }, token));
    const text = textForm(answer.access_token);
    if (!text) throw new SkillError('refused', `${this.type === 'ocr' ? 'OCR' : 'ASR'} token获取失败`);
    const seconds = parseInteger(answer.expires_in) ?? thirtyDays;
    this.held = { text, owner, expiry: clock.instant + seconds * 1000 };
    return text;
  }
}

function errorCodeOf({ error_code: picture, err_no: speech }: JsonObject): number {
  const code = picture ?? speech ?? 0;
  return parseInteger(code) ?? -1;
}
