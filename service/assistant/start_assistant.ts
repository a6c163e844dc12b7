import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { AssistantService } from '../../src/platform/assistant.ts';
import { systemClock } from '../service_clock.ts';
import { open } from '../web/call.ts';
import { WebServer } from '../web/web_server.ts';
import { abilitiesOf } from './abilities.ts';
import type { Model } from './answer_source.ts';
import { assistantRoutes } from './assistant_routes.ts';
import { newDemoToken } from './demo_token.ts';

/** The assistant alone, for the app that has started it: without accounts, and without a file. */
export async function startAssistant(model: Model | null): Promise<AssistantService> {
  const token = newDemoToken();
  const web = new WebServer({
    pages: {},
    routes: {
      ...assistantRoutes({ clock: systemClock, model, demo: { token, model }, print() {} }),
      'GET /app/config': open(() => abilitiesOf(model)),
    },
    sessions: { find: async () => null },
    isBehindProxy: false,
    log() {},
    interference: null,
  });
  const server = createServer((request, response) => void web.answer(request, response));
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, token };
}
