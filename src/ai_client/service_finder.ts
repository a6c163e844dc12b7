import { deviceKey } from '../app_state/device_services.ts';
import type { Services } from '../app_state/services.ts';
import type { JsonObject } from '../base/text/json_object.ts';
import { textForm } from '../base/text/stored_values.ts';
import { parseApiResult } from '../cloud/session/api_result.ts';
import { type UserManager, userManagerKey } from '../cloud/session/user_manager.ts';
import type { AssistantService } from '../platform/assistant.ts';
import type { Device } from '../platform/device.ts';
import type { HttpRequest, HttpResponse } from '../platform/http.ts';
import { SkillError } from './skill_error.ts';

export interface ServiceNeeds {
  readonly device: Pick<Device, 'abilities' | 'assistant' | 'clock' | 'http' | 'isDemo' | 'servers'>;
  /** Null without a service for accounts. */
  readonly users: UserManager | null;
}

export function serviceNeedsOf(services: Services): ServiceNeeds {
  return { device: services.get(deviceKey), users: services.find(userManagerKey) };
}

/** Finds the assistant's service for whoever uses the app now. */
export class ServiceFinder {
  constructor(private readonly needs: ServiceNeeds) {}

  /** The service of the account. Whoever has none asks the one that the app starts for itself. */
  async findService(signal: AbortSignal): Promise<AssistantService> {
    return (await this.findAccountService(signal)) ?? this.needs.device.assistant.start();
  }

  async findAccountService(signal: AbortSignal): Promise<AssistantService | null> {
    const { device, users } = this.needs;
    const { service: address } = device.servers;
    if (address === undefined || !users) return null;
    const token = users.hasUsableCloudSession ? users.tokenFor(`${address}/1.0/`) : null;
    if (token !== null) return { address, token };
    const isGuest = device.isDemo || users.isDemoSession || !device.abilities.ownAssistant;
    const demoToken = isGuest ? textForm((await this.readConfig(address, signal)).ai_demo_token) : null;
    return demoToken ? { address, token: demoToken } : null;
  }

  async readConfig(address: string, signal: AbortSignal): Promise<JsonObject> {
    return objectOf(await this.answered({ url: `${address}/1.0/app/config`, signal }));
  }

  /** Sends a request. Fails with what the service says when it refuses. */
  async answered(request: HttpRequest, token?: string): Promise<HttpResponse> {
    const response = await this.needs.device.http.send({
      ...request,
      ...(token !== undefined && { headers: { ...request.headers, authorization: `Bearer ${token}` } }),
    });
    if (response.status === 200) return response;
    if (response.status === 401 && token !== undefined)
      this.needs.users?.markSessionExpired(undefined, token);
    throw SkillError.refused(await objectOf(response));
  }
}

/** The data in an answer; empty for the page of a proxy and the like. */
export async function objectOf(response: HttpResponse): Promise<JsonObject> {
  return parseApiResult(response.status, await response.text()).data ?? {};
}
