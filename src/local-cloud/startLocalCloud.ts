import { randomBytes } from 'node:crypto';
import { type Clock, realClock } from '../foundation/clock.ts';
import { areas } from './areas.ts';
import { createObjectStore } from './attachments/objectStore.ts';
import { createBackendHandler } from './backend/backendServer.ts';
import { createRequestReader } from './backend/requestBody.ts';
import { createBoxes } from './box/boxes.ts';
import type { CloudControl } from './control/control.ts';
import { createControlHandler } from './control/controlServer.ts';
import { createControl } from './control/createControl.ts';
import { createConversations } from './conversations/conversations.ts';
import { createWatchStreams } from './conversations/watchStreams.ts';
import { createTunnels } from './egress/tunnels.ts';
import { createGatewayEvents } from './gateway/gatewayEvents.ts';
import { createGatewaySockets } from './gateway/gatewaySockets.ts';
import { createGatewayHandler } from './gateway/gatewayServer.ts';
import { escapeMarkup } from '../foundation/escapeMarkup.ts';
import { joinByName } from '../foundation/joinByName.ts';
import type { CloudParts, Habits } from './parts.ts';
import { createScreens } from './screen/screens.ts';
import { createScreenServer } from './screen/screenServer.ts';
import { scriptFor, type CardAsks, type ScriptsByTopic } from './scripted-bot/scriptFor.ts';
import {
  type ClosableServer,
  createHttp1Only,
  createServerOfBothHttpVersions,
} from './serving/bothHttpVersions.ts';
import { createCable } from './serving/cable.ts';
import { createCallRecord } from './serving/callRecord.ts';
import { createDesk } from './serving/desk.ts';
import { createFaults } from './serving/faults.ts';
import { listenOnLoopback } from './serving/loopback.ts';
import { createAuthPaths } from './sign-in/authPaths.ts';
import { createLogins } from './sign-in/logins.ts';
import { createPartner } from './sign-in/partner.ts';
import { createSessions, type Sessions } from './sign-in/sessions.ts';
import { createWebsiteHandler } from './sign-in/website.ts';
import { createSpeechService } from './voice/speechService.ts';
import { openAccounts } from './world/accounts.ts';
import { openSavedState } from './world/savedState.ts';
import { pictureAddressAt } from './pictures/pictures.ts';
import { setUpAccount } from './world/setup/accountSetup.ts';

export interface LocalCloudOptions {
  /** A private folder that keeps the world and its keys from one start to the next. */
  stateFolder?: string | undefined;
  newAccounts?: Habits['newAccounts'];
  clock?: Clock;
  /** Called once for each name of a call that nothing here answers. */
  unserved?: (call: string) => void;
  /** Takes the links that lead from pages back to the app. Browsers can open them only in an installed app. */
  takeLink?: (link: string) => void;
}

export interface LocalCloud {
  addresses: { backend: string; website: string; gateway: string; control: string };
  control: CloudControl;
  /** The last part of the control's address. It also opens the development sign-in. */
  controlKey: string;
  /** For `TAMB_DEV_IDENTITY_KEYS`, which lets an isolated app take the partner's sign-in. */
  partnerKeys: string;
  stop(): Promise<void>;
}

/** Stands in for the backend, the website and the box of every user who signs in. */
export async function startLocalCloud(options: LocalCloudOptions = {}): Promise<LocalCloud> {
  const { clock = realClock, newAccounts = {} } = options;
  const habits: Habits = { echoesAfterReply: false, newAccounts };
  const state = openSavedState({ folder: options.stateFolder, clock });
  const accounts = openAccounts({
    state,
    clock,
    setUp: (account, all) =>
      setUpAccount(account, habits.newAccounts, {
        accounts: all,
        nowMs: clock.now(),
        picture: pictureAddressAt(addresses.website),
      }),
  });
  const partner = createPartner({ state, accounts, clock, url: () => addresses.backend });
  const ownSessions = createSessions({ state, accounts, clock });
  const sessions: Sessions = {
    ...ownSessions,
    accountOf: async (token) => (await ownSessions.accountOf(token)) ?? partner.accountOf(token),
    issuedTokens: () => [...ownSessions.issuedTokens(), ...partner.issuedTokens()],
  };
  const logins = createLogins({
    accounts,
    begin: (account) => (habits.hasPartnerSignIn ? partner : sessions).begin(account),
    clock,
  });
  const gates: Record<string, boolean> = {};
  const boxes = createBoxes({ accounts, clock });
  const parts: CloudParts = {
    clock,
    accounts,
    sessions,
    boxes,
    tunnels: createTunnels({ accounts, boxes }),
    conversations: createConversations({
      scriptFor: (prompt) =>
        scriptFor({ topics, scripts, asks }, prompt, { isFriendly: habits.newAccounts.bots === 'everyday' }),
      clock,
    }),
    watchStreams: createWatchStreams({ clock, boxes }),
    objectStore: createObjectStore({ accounts, clock, url: () => storeUrl }),
    speech: createSpeechService({ clock }),
    habits,
    gates,
    backendUrl: () => addresses.backend,
    gatewayUrl: () => addresses.gateway,
    websiteUrl: () => addresses.website,
    screenUrl: () => screenUrl,
    speechUrl: () => speechUrl,
    leadBack(link) {
      options.takeLink?.(link);
      return `<a href="${escapeMarkup(link)}">Back to Orvo Bot</a>`;
    },
  };
  const served = areas.map((area) => area(parts));
  const topics: ScriptsByTopic = joinByName(
    'topics',
    served.map((area) => area.scripts),
  );
  const scripts = joinByName('scripts', Object.values(topics));
  const asks: CardAsks = served.flatMap((area) => area.asks ?? []);
  const commands = joinByName(
    'commands',
    served.map((area) => area.commands),
  );
  const paths = joinByName(
    'gateway paths',
    served.map((area) => area.gatewayPaths),
  );
  const pages = joinByName(
    'pages',
    served.map((area) => area.pages),
  );
  Object.assign(gates, ...served.map((area) => area.gates));

  const record = createCallRecord();
  const faults = createFaults();
  const desk = createDesk({ record, faults, clock, answered: state.saveSoon });
  const unservedNames = new Set<string>();
  const unserved = (call: string) => {
    if (!unservedNames.has(call)) options.unserved?.(call);
    unservedNames.add(call);
  };
  const events = createGatewayEvents({ clock });
  const cable = createCable();
  const screens = createScreens({ clock, isRunning: boxes.isRunning });
  const control = createControl({ ...parts, logins, sessions, record, faults, events, cable, screens });
  const controlKey = randomBytes(16).toString('base64url');
  const methods = served.flatMap((area) => area.methods ?? []);
  const backend = createBackendHandler({
    methods,
    paths: joinByName('paths', [
      createAuthPaths({ accounts, logins, sessions, controlKey }),
      partner.paths,
      ...served.map((area) => area.paths),
    ]),
    sessions,
    unserved,
  });
  const servers = {
    backend: createServerOfBothHttpVersions(desk.take('backend', backend, createRequestReader(methods))),
    website: createHttp1Only(desk.take('website', createWebsiteHandler({ logins, accounts, pages }))),
    gateway: createHttp1Only(
      desk.take('gateway', createGatewayHandler({ ...parts, commands, paths, events, unserved })),
    ),
    store: createHttp1Only(desk.take('store', parts.objectStore.serve)),
    screen: createScreenServer({ accounts, screens }),
    speech: parts.speech.server,
    control: createHttp1Only(createControlHandler(control, controlKey)),
  };

  const sockets = createGatewaySockets({
    ...parts,
    sockets: joinByName(
      'sockets',
      served.map((area) => area.sockets),
    ),
  });
  servers.gateway.server.on('upgrade', sockets.upgrade);
  const listen = (name: keyof typeof servers, { server }: ClosableServer) =>
    // Each server keeps its port, so that an app that remembers its box finds it again.
    listenOnLoopback(
      server,
      state.keep(`port of ${name}`, () => ({})),
    );
  // The control is the test's own way in, and always open.
  for (const [name, { server }] of Object.entries(servers)) if (name !== 'control') cable.connect(server);
  const storeUrl: string = await listen('store', servers.store);
  const screenUrl: string = await listen('screen', servers.screen);
  const speechUrl: string = await listen('speech', servers.speech);
  const addresses: LocalCloud['addresses'] = {
    backend: await listen('backend', servers.backend),
    website: await listen('website', servers.website),
    gateway: await listen('gateway', servers.gateway),
    control: `${await listen('control', servers.control)}/${controlKey}`,
  };
  state.saveSoon();

  return {
    addresses,
    control,
    controlKey,
    partnerKeys: partner.keys,
    async stop() {
      for (const { close } of Object.values(servers)) close();
      sockets.close();
      parts.tunnels.dropAll();
      await parts.conversations.interruptAll();
      state.save();
    },
  };
}
