import { randomUUID } from 'node:crypto';
import { developmentEdge, type developmentMethods } from '../../../contracts/host/developmentEdge.ts';
import { appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { type EdgeHandlers, serveEdge, type ServedEdge } from '../../../foundation/edge/serveEdge.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { hostInvokeTransport } from '../../main-edge/hostInvokeTransport.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import type { BoxArea } from '../../box/area.ts';
import { callerFactsFrom, type EdgeSenderFacts } from '../../main-edge/callerFacts.ts';

export interface DevelopmentEdgeDeps {
  core: Pick<HostCore, 'runtime' | 'pages' | 'environment' | 'texts' | 'mainWindows' | 'emitToPage'>;
  auth: Pick<Accounts['auth'], 'devLogin'>;
  legs: BoxArea['legs']['legs'];
  skipOnboarding(): Promise<void>;
}

interface DeveloperFacts extends EdgeSenderFacts {
  hasDevCapability: boolean;
}

const SAMPLE_SITE = { origin: 'https://login.example.com', rpId: 'example.com' };

/** Every build declares this edge: outside a developer's build, a page is then refused and not left waiting. */
export function serveDevelopmentEdge(deps: DevelopmentEdgeDeps): ServedEdge<null> {
  const { core, auth, legs } = deps;
  const { channels, windows } = core.runtime;
  const hasDevCapability = core.environment.devCapability;
  const factsOf = callerFactsFrom(core.pages);
  const securityKey = lazy(async () =>
    (await import('../security-key/securityKeyWindow.ts')).createSecurityKeyWindow({
      windows,
      texts: core.texts,
      isEnabled: () => true,
    }),
  );

  const development = <Run>(run: Run) => ({ trust: 'development', run }) as const;
  const handlers: EdgeHandlers<typeof developmentMethods, DeveloperFacts, 'development'> = {
    skipOnboarding: development(deps.skipOnboarding),
    agentsList: development(() => legs.listAgents()),
    agentsCreate: development((agent) =>
      legs.createAgent({ ...agent, origin: 'dev', clientNonce: randomUUID() }),
    ),
    agentsDeleteMany: development((agents) => legs.deleteAgents(agents)),
    conversationOutlineGet: development((agent) => legs.getConversationOutline(agent)),
    subagentsGet: development((agent) => legs.getSubagents(agent)),
    deepLinkEmit: development(({ activation }, _caller, { fail }) => {
      const parsed = appLinks.parse(activation);
      if (!parsed.ok) throw fail('dev/no-link', 'This isn’t a link of the app.');
      const window = core.mainWindows.current();
      if (window) core.emitToPage(window.page, 'deep-link', parsed.parsed.link);
    }),
    devLogin: development(auth.devLogin),
    requestWebAuthnConsent: development(async () =>
      (await securityKey()).requestWebAuthnConsent(SAMPLE_SITE),
    ),
    requestWebAuthnPin: development(async ({ promptId }) =>
      (await securityKey()).requestWebAuthnPin({ promptId, invalid: false }),
    ),
  };
  return serveEdge(developmentEdge, {
    transport: hostInvokeTransport(
      channels,
      (from) => ({ ...factsOf(from), hasDevCapability }),
      () => {},
    ),
    trust: {
      development: {
        kind: 'require',
        test: (caller) => caller.hasDevCapability && caller.trustedContents !== null,
        denial: 'Only a developer’s build serves this.',
      },
    },
    handlers,
  });
}
