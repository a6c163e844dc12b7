import type { Services } from '../app_state/services.ts';
import type { JsonObject } from '../base/text/json_object.ts';
import type { AssistantAbilities } from '../platform/assistant.ts';
import type { HttpResponse } from '../platform/http.ts';
import { Patience, patiently } from './patience.ts';
import { readAnswer } from './read_answer.ts';
import { ServiceFinder, type ServiceNeeds, serviceNeedsOf } from './service_finder.ts';
import { type SkillBody, type Skills, skillsKey } from './skills.ts';

export class AiServiceClient implements Skills {
  private readonly finder: ServiceFinder;

  constructor(private readonly needs: ServiceNeeds) {
    this.finder = new ServiceFinder(needs);
  }

  static of(services: Services): Skills {
    return services.find(skillsKey) ?? AiServiceClient.ofUser(services);
  }

  /** The service itself, without what the app answers by its rules. */
  static ofUser(services: Services): AiServiceClient {
    return new AiServiceClient(serviceNeedsOf(services));
  }

  request(skill: string, body: SkillBody, signal: AbortSignal): Promise<string> {
    return this.patiently(signal, async limit => (await this.ask(skill, body, limit)).text());
  }

  async *stream(skill: string, body: SkillBody, signal: AbortSignal): AsyncGenerator<string> {
    const patience = new Patience(this.needs.device.clock, signal);
    try {
      const response = await patience.limit(() => this.ask(skill, body, patience.signal));
      for await (const piece of readAnswer(patience.renewedBy(response.body))) {
        patience.check();
        yield piece;
      }
    } catch (error) {
      throw patience.reasonOf(error);
    } finally {
      patience.end();
    }
  }

  readAbilities(): Promise<AssistantAbilities> {
    return this.abilitiesWith(({ assistant }) => assistant.prepare());
  }

  findAbilities(): Promise<AssistantAbilities> {
    return this.abilitiesWith(({ assistant }) => assistant.findAbilities());
  }

  /** What the account's service can do, or else the app's own. */
  private abilitiesWith(
    findOwn: (device: ServiceNeeds['device']) => Promise<AssistantAbilities>,
  ): Promise<AssistantAbilities> {
    return this.patiently(new AbortController().signal, async limit => {
      const service = await this.finder.findAccountService(limit);
      if (!service) return findOwn(this.needs.device);
      return abilitiesOf(await this.finder.readConfig(service.address, limit));
    });
  }

  private patiently<T>(signal: AbortSignal, work: (limit: AbortSignal) => Promise<T>): Promise<T> {
    return patiently({ clock: this.needs.device.clock, signal }, work);
  }

  private async ask(skill: string, body: SkillBody, signal: AbortSignal): Promise<HttpResponse> {
    const { address, token } = await this.finder.findService(signal);
    const request = {
      method: 'POST',
      url: `${address}/1.0/cvcal/ai/${skill}`,
      headers: {
        'content-type': 'application/json',
        'x-app-source': 'cvcal',
        'x-cvcal-ai-capabilities': 'courses-v1,local-data-v1',
      },
      body: JSON.stringify(body),
      signal,
    };
    return this.finder.answered(request, token);
  }
}

function abilitiesOf(config: JsonObject): AssistantAbilities {
  return {
    model: config.ai_model !== false,
    speech: config.ai_speech !== false,
    pictures: config.ai_pictures !== false,
  };
}
