import { deviceKey } from '../app_state/device_services.ts';
import type { Services } from '../app_state/services.ts';
import type { JsonObject } from '../base/text/json_object.ts';
import { textForm } from '../base/text/stored_values.ts';
import { parseApiResult } from '../cloud/session/api_result.ts';
import { type UserManager, userManagerKey } from '../cloud/session/user_manager.ts';
import {
  type AssistantAbilities,
  type AssistantService,
  noAssistantAbilities,
} from '../platform/assistant.ts';
import type { Device } from '../platform/device.ts';
import type { HttpResponse } from '../platform/http.ts';
import { Patience } from './patience.ts';
import { readAnswer } from './read_answer.ts';
import { SkillError } from './skill_error.ts';
import { type SkillBody, type Skills, skillsKey } from './skills.ts';

interface Needs {
  readonly device: Pick<Device, 'abilities' | 'assistant' | 'clock' | 'http' | 'isDemo' | 'servers'>;
  /** Null without a service for accounts. */
  readonly users: UserManager | null;
}

export class AiServiceClient implements Skills {
  constructor(private readonly needs: Needs) {}

  static of(services: Services): Skills {
    const needs = { device: services.get(deviceKey), users: services.find(userManagerKey) };
    return services.find(skillsKey) ?? new AiServiceClient(needs);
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
    return this.patiently(new AbortController().signal, async limit => {
      const { address } = await this.findService(limit);
      return abilitiesOf(await this.readConfig(address, limit));
    }).catch(() => noAssistantAbilities);
  }

  findAbilities(): Promise<AssistantAbilities> {
    return this.patiently(new AbortController().signal, async limit => {
      const service = await this.findAccountService(limit);
      if (!service) return this.needs.device.assistant.findAbilities();
      return abilitiesOf(await this.readConfig(service.address, limit));
    });
  }

  private async patiently<T>(signal: AbortSignal, work: (limit: AbortSignal) => Promise<T>): Promise<T> {
    const patience = new Patience(this.needs.device.clock, signal);
    try {
      return await patience.limit(() => work(patience.signal));
    } catch (error) {
      throw patience.reasonOf(error);
    } finally {
      patience.end();
    }
  }

  private async ask(skill: string, body: SkillBody, signal: AbortSignal): Promise<HttpResponse> {
    const { address, token } = await this.findService(signal);
    const response = await this.needs.device.http.send({
      method: 'POST',
      url: `${address}/1.0/cvcal/ai/${skill}`,
      headers: {
        'content-type': 'application/json',
        'x-app-source': 'cvcal',
        'x-cvcal-ai-capabilities': 'courses-v1,local-data-v1',
        authorization: `Bearer ${token}`,
      },
      body: JSON.stringify(body),
      signal,
    });
    if (response.status === 401) this.needs.users?.markSessionExpired(undefined, token);
    return answered(response);
  }

  /** That of the account. Whoever has none asks the one that the app starts for itself. */
  private async findService(signal: AbortSignal): Promise<AssistantService> {
    return (await this.findAccountService(signal)) ?? this.needs.device.assistant.start();
  }

  private async findAccountService(signal: AbortSignal): Promise<AssistantService | null> {
    const { device, users } = this.needs;
    const { service: address } = device.servers;
    if (address === undefined || !users) return null;
    const token = users.hasUsableCloudSession ? users.tokenFor(`${address}/1.0/`) : null;
    if (token !== null) return { address, token };
    const isGuest = device.isDemo || users.isDemoSession || !device.abilities.ownAssistant;
    const demoToken = isGuest ? textForm((await this.readConfig(address, signal)).ai_demo_token) : null;
    return demoToken ? { address, token: demoToken } : null;
  }

  private async readConfig(address: string, signal: AbortSignal): Promise<JsonObject> {
    const response = await this.needs.device.http.send({ url: `${address}/1.0/app/config`, signal });
    return objectOf(await answered(response));
  }
}

function abilitiesOf(config: JsonObject): AssistantAbilities {
  return {
    model: config.ai_model !== false,
    speech: config.ai_speech !== false,
    pictures: config.ai_pictures !== false,
  };
}

async function answered(response: HttpResponse): Promise<HttpResponse> {
  if (response.status === 200) return response;
  throw SkillError.refused(await objectOf(response));
}

/** Empty for the page of a proxy and the like. */
async function objectOf(response: HttpResponse): Promise<JsonObject> {
  return parseApiResult(response.status, await response.text()).data ?? {};
}
