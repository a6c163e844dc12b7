/*
 * Starts a web server on the loopback address that offers the assistant, the recognition of speech
 * and pictures, and a description of what it can do. All routes share the same parts, clock and
 * token. The caller gets the address and that token once the server listens.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Model } from '../../src/ai/rules/answer_source.ts';
import type { AssistantService } from '../../src/platform/assistant.ts';
import type { PictureReader } from '../pictures/picture_reader.ts';
import { systemClock } from '../service_clock.ts';
import { open } from '../web/call.ts';
import { WebServer } from '../web/web_server.ts';
import { abilitiesOf } from './abilities.ts';
import { assistantRoutes } from './assistant_routes.ts';
import { newDemoToken } from './demo_token.ts';
import { recognitionRoutes } from './recognition/recognition_routes.ts';
import type { Listener } from './recognition/speech.ts';

interface AssistantParts {
  readonly model: Model | null;
  readonly speech: Listener | null;
  readonly pictures: PictureReader | null;
}

/** The assistant alone, for the app that has started it: without accounts, and without a file. */
export async function startAssistant(parts: AssistantParts): Promise<AssistantService> {
  // Made anew at each start, so a token of an earlier run is of no use to the caller.
  const token = newDemoToken();
  const common = { ...parts, clock: systemClock, demo: { token, isTrusted: true }, print() {} };
  const recognition = recognitionRoutes(common);
  const web = new WebServer({
    pages: recognition.pages,
    routes: {
      ...assistantRoutes({ ...common, isForOne: true }),
      ...recognition.routes,
      'GET /app/config': open(() => abilitiesOf(parts)),
    },
    sessions: { find: async () => null },
    isBehindProxy: false,
    log() {},
    interference: null,
  });
  const server = createServer((request, response) => void web.answer(request, response));
  // Port 0 lets the system choose a free one. The number is known only after listening has begun,
  // so the address is read after the wait. If listening fails, once rejects, and the start with
  // it.
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, token };
}
