import { once } from 'node:events';
import { createServer as createPlainServer } from 'node:http';
import { type Agent, createServer as createTlsServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { reachOf } from '../src/platform/private_hosts.ts';
import { accountRoutes } from './accounts/account_routes.ts';
import { Codes } from './accounts/codes.ts';
import { clearDeleted } from './accounts/deleted_rows.ts';
import { PasswordProof } from './accounts/password_proof.ts';
import { Sessions } from './accounts/sessions.ts';
import { SharedLimit } from './accounts/shared_limit.ts';
import { Users } from './accounts/users.ts';
import { appPages } from './app/app_pages.ts';
import { type Abilities, abilitiesOf } from './assistant/abilities.ts';
import { assistantRoutes } from './assistant/assistant_routes.ts';
import { loadDemoToken } from './assistant/demo_token.ts';
import type { ModelSettings } from './assistant/model/chat_completions.ts';
import { PromptedModel } from './assistant/model/prompted_model.ts';
import { recognitionRoutes } from './assistant/recognition/recognition_routes.ts';
import { type SpeechSettings, Transcriptions } from './assistant/recognition/speech.ts';
import { AssistantScript } from './faults/assistant_script.ts';
import { type FaultName, type FaultOptions, Faults } from './faults/faults.ts';
import { type MessageSettings, Outgoing, type SentMessage } from './messages/outgoing.ts';
import { Watch } from './operator/watch.ts';
import type { PictureReader } from './pictures/picture_reader.ts';
import { PushSender } from './push/push_sender.ts';
import { Pushes } from './push/pushes.ts';
import { subscriptionRoutes } from './push/subscriptions.ts';
import { DueReminders } from './reminders/due_reminders.ts';
import { reminderRoutes } from './reminders/reminder_routes.ts';
import { reportRoutes } from './reports/report_routes.ts';
import { minute, type ServiceClock, systemClock } from './service_clock.ts';
import { shareRoutes } from './shares/share_routes.ts';
import { withinSize } from './storage/account_size.ts';
import { openDatabase } from './storage/database.ts';
import type { Database } from './storage/sql.ts';
import { syncRoutes } from './sync/sync_routes.ts';
import { updateRoutes } from './updates/update_routes.ts';
import { type ForecastAddresses, weatherRoutes } from './weather/weather_routes.ts';
import { type Certificate, followCertificate } from './web/renewed_certificate.ts';
import { WebServer } from './web/web_server.ts';

export interface ServiceOptions extends MessageSettings {
  /** The path of an SQLite file; or a postgres:// address. */
  readonly database: string;
  readonly host?: string;
  /** The service has an address for each port. Unless told, it has one, at a free port. */
  readonly ports?: readonly number[];
  /** Without a certificate the service speaks plain `http`. */
  readonly tls?: Certificate | undefined;
  /** Reads a certificate that is renewed now and then. */
  readonly readTls?: (() => Certificate) | undefined;
  /** Whether a proxy stands in front, which then says who asks. */
  readonly isBehindProxy?: boolean;
  /**
   * The address by which everybody reaches the service, without a slash at its end. Without it, links to pages have the
   * address that was asked.
   */
  readonly publicUrl?: string | undefined;
  /** The folder of the files that whoever runs the service writes by hand, and of its keys. */
  readonly dataFolder?: string;
  /** In place of the usual addresses of the public forecast. */
  readonly forecast?: ForecastAddresses;
  /** The bytes that an account may keep here. Any number unless told. */
  readonly accountSize?: number;
  /** E-mail addresses and phones that may sign up. Anybody unless told. */
  readonly invited?: readonly string[] | undefined;
  /** The folder of the built app, for phones. */
  readonly app?: string;
  /** Apps that know this token may report how they are used. */
  readonly reportToken?: string | undefined;
  /** Without one the assistant answers by rules. */
  readonly model?: ModelSettings | undefined;
  /** Without one nobody's recordings are understood. */
  readonly speech?: SpeechSettings | undefined;
  /** Reads pictures, and ends with the service. */
  readonly pictures?: PictureReader | null;
  /** What apps are told that the assistant can do. Unless given, that is what it really can. */
  readonly abilities?: Abilities;
  readonly clock?: ServiceClock;
  /** For tests: the way to their push service. */
  readonly pushAgent?: Agent;
  /** For tests, in which time runs faster: how many requests a session may send in ten seconds. */
  readonly syncLimit?: number;
  /** For tests: `fault` works, and `outbox` is kept. */
  readonly faults?: boolean;
  /** Takes each line that the service has to say. */
  readonly print?: (line: string) => void;
}

export interface RunningService {
  /** Without a slash at its end. */
  readonly address: string;
  readonly addresses: readonly string[];
  /** The codes and mails that were sent, oldest first. */
  readonly outbox: readonly SentMessage[];
  /** For tests: what the assistant says, and what it was asked. */
  readonly assistant: AssistantScript;
  /** For tests, which look here for what no app asks for. */
  readonly database: Database;
  /** For tests: lets something go wrong. The result ends it. */
  fault(name: FaultName, options?: FaultOptions): () => void;
  stop(): Promise<void>;
}

export async function startService(options: ServiceOptions): Promise<RunningService> {
  const { clock = systemClock, host = '127.0.0.1', ports = [0], tls, print = () => {} } = options;
  const outbox: SentMessage[] = [];
  const database = await openDatabase(options.database);
  const sessions = new Sessions(database, clock);
  const script = new AssistantScript();
  const faults = new Faults(session => sessions.renew(session, 0), script);
  const outgoing = new Outgoing(options, print, message => {
    if (options.faults) outbox.push(message);
  });
  const accounts = accountRoutes({
    clock,
    database,
    sessions,
    users: await Users.load(database, clock),
    codes: new Codes({ clock, database }),
    proof: new PasswordProof({ clock, database, sessions }),
    strangers: new SharedLimit({ clock, database }, 'strangers', 50, 15 * minute),
    outgoing,
    invited: options.invited,
    weixinUserOf: code => faults.weixinUserOf(code),
  });
  const shares = shareRoutes({
    clock,
    database,
    publicUrl: options.publicUrl,
    isSecure: Boolean(tls || options.isBehindProxy),
  });
  const sender = new PushSender({
    folder: options.dataFolder,
    contact: contactOf(options),
    agent: options.pushAgent,
  });
  const pushes = new Pushes({ clock, database, sender, print });
  const reminders = new DueReminders({ clock, database, outgoing, pushes, print });
  const watch = new Watch({ clock, database, outgoing, folder: options.dataFolder, print });
  const model = options.model ? new PromptedModel(options.model, print) : null;
  const speech = options.speech ? new Transcriptions(options.speech) : null;
  const { pictures = null } = options;
  // Anybody can try the demo where strangers reach the service, and a model may cost something.
  const isTrusted = reachOf(host) === 'this_computer' && !options.isBehindProxy;
  const demo = { token: loadDemoToken(options.dataFolder), isTrusted };
  const scripted = options.faults ? script.recognize : undefined;
  const recognition = recognitionRoutes({ clock, demo, pictures, speech, scripted, print });
  const web = new WebServer({
    pages: {
      ...(options.app !== undefined && (await appPages(options.app))),
      ...shares.pages,
      ...recognition.pages,
      ...watch.pages,
    },
    routes: {
      ...accounts,
      ...withinSize(
        {
          ...shares.routes,
          ...syncRoutes({ database, clock, sessions, limit: options.syncLimit }),
          ...reminderRoutes(clock, database),
        },
        { database, clock, mostBytes: options.accountSize ?? Number.POSITIVE_INFINITY },
      ),
      ...subscriptionRoutes({ clock, database, sender, begin: () => reminders.start() }),
      ...assistantRoutes({ clock, model, demo, print }),
      ...recognition.routes,
      ...updateRoutes(options.dataFolder, print, () => ({
        ...(options.abilities ?? { ...abilitiesOf({ model, speech, pictures }), ...script.abilities }),
        ai_demo_token: demo.token,
      })),
      ...(await weatherRoutes(clock, options.forecast)),
      ...(options.reportToken && reportRoutes(database, clock, options.reportToken)),
    },
    sessions,
    isBehindProxy: options.isBehindProxy ?? false,
    log: print,
    interference: options.faults ? faults : null,
  });

  const tlsServers = tls ? ports.map(() => createTlsServer(tls)) : [];
  const servers = tls ? tlsServers : ports.map(() => createPlainServer());
  const unfollow = options.readTls && followCertificate(tlsServers, options.readTls, print);
  let looking: NodeJS.Timeout | undefined;
  const stop = async () => {
    unfollow?.();
    watch.stop();
    clearInterval(looking);
    await Promise.all(
      servers.map(server => {
        const closed = new Promise(resolve => server.close(resolve));
        server.closeAllConnections();
        return closed;
      }),
    );
    pictures?.stop();
    await web.rest();
    await reminders.stop();
    await pushes.stop();
    outgoing.close();
    await database.close();
  };
  try {
    for (const [index, server] of servers.entries()) {
      server.on('request', (request, response) => void web.answer(request, response));
      server.listen(ports[index], host);
      await once(server, 'listening');
      // A running server may fail by too many connections at a time, for example.
      server.on('error', ({ code }: NodeJS.ErrnoException) => print(`Server: ${code}`));
    }
  } catch (error) {
    await stop();
    throw error;
  }
  const remind = async () => {
    if (outgoing.hasMail || (await pushes.hasSubscriptions())) reminders.start();
  };
  await remind();
  void clearDeleted(database).catch(() => {});
  // The first phone may have come to another process, which has ended since.
  looking = setInterval(() => void remind().catch(() => {}), minute);
  const addresses = servers.map(server => {
    const { port } = server.address() as AddressInfo;
    return `${tls ? 'https' : 'http'}://${host.includes(':') ? `[${host}]` : host}:${port}`;
  });
  const address = addresses[0] ?? '';
  watch.start((options.isBehindProxy && options.publicUrl) || address);
  return {
    address,
    addresses,
    outbox,
    assistant: script,
    database,
    fault: (name, where) => faults.add(name, where),
    stop,
  };
}

function contactOf({ publicUrl, mail }: ServiceOptions): string {
  if (publicUrl?.startsWith('https:')) return publicUrl;
  const address = /[^\s<>]+@[^\s<>]+/.exec(mail?.from ?? '')?.[0];
  return `mailto:${address ?? 'calendar@example.com'}`;
}
