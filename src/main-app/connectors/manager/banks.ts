import type { FinanceLinkStart, AuthCompletion } from '../../../contracts/host/connectors.ts';
import type { FinanceConnection, FinanceOverview } from '../../../contracts/host/finance.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { TambError } from '../../../foundation/errors/tambError.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  FinanceConnection_Status as Status,
  FinanceMethods,
  type FinanceConnection as WireConnection,
} from '../../../proto/duzaziru/v1/finance_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, requireField } from '../../bot-services/clients/botClient.ts';
import { acceptAuthorizationUrl } from '../sign-in/authorizationUrl.ts';
import { signInFailureClassOf } from '../sign-in/failureClass.ts';
import { originOf, type ReportSignInStep, type SignInOrigin } from '../sign-in/signInReports.ts';
import { messages } from './messages.ts';

const FinanceService = serviceOf('duzaziru.v1.DashboardService', FinanceMethods);

/** The account's links to banks. They are made on a page of the service that reads the banks. */
export interface Banks {
  read(): Promise<FinanceOverview>;
  startLink(args: ArgsOf<'startFinanceLink'>): Promise<FinanceLinkStart>;
  unlink(connectionId: string): Promise<void>;
  dispose(): void;
}

export interface BankDeps extends BotClientDeps {
  onSettled(completion: AuthCompletion): void;
  report: ReportSignInStep;
  texts: Texts;
  clock: Clock;
}

const POLL_MS = 3000;
/** A quarter of an hour. */
const MOST_POLLS = 300;
const FINANCE = 'finance';
const NOT_STARTED = { phase: 'flow_started', outcome: 'failed', serverName: FINANCE } as const;

export function createBanks(deps: BankDeps): Banks {
  const { access, report } = deps;
  const { service, callOptions } = botClient(FinanceService, deps);
  const polling = createPollingPolicy({
    name: 'finance-link-watch',
    intervalMs: POLL_MS,
    leading: false,
    clock: deps.clock,
  });
  const end = new AbortController();
  let watch: PollingRun | null = null;

  const read = async (): Promise<FinanceOverview> => {
    const { connections, pendingLinkSessions } = await service().getFinanceOverview({}, callOptions);
    const nameOf = ({ institutionName, connectionId }: FinanceConnection) => institutionName ?? connectionId;
    return {
      connections: connections.map(connectionOf).sort((a, b) => nameOf(a).localeCompare(nameOf(b))),
      pendingLinkSessions,
    };
  };
  const readLinks = async () => {
    const { connections, pendingLinkSessions } = await read();
    const active = connections.filter(({ status }) => status === 'active');
    return { ids: active.map(({ connectionId }) => connectionId), pending: pendingLinkSessions };
  };

  /** The bank's page doesn't come back to the app, so the app watches the account's links instead. */
  const watchForLink = async (before: Awaited<ReturnType<typeof readLinks>>, origin: SignInOrigin) => {
    let polls = 0;
    // Read before the page opens, or a refusal within the first moments would never show.
    const begun = await readLinks().catch(() => null);
    let wasPending = begun !== null && begun.pending > before.pending;
    // Another link may have been started meanwhile.
    watch?.dispose();
    const run = polling.start(async () => {
      const now = await readLinks().catch(() => null);
      if (watch !== run) return;
      const isLinked = now?.ids.some((id) => !before.ids.includes(id)) ?? false;
      const isPending = now ? now.pending > before.pending : wasPending;
      const isGivenUp = (wasPending && !isPending) || ++polls >= MOST_POLLS;
      wasPending ||= isPending;
      if (!isLinked && !isGivenUp) return;
      run.dispose();
      watch = null;
      report({
        ...origin,
        phase: 'token_stored',
        serverName: FINANCE,
        ...(isLinked
          ? { outcome: 'ok', via: 'token' }
          : { outcome: 'timeout', error: TambError.connectorAuthAbandoned() }),
      });
      deps.onSettled({
        serverId: FINANCE,
        accountKey: DEFAULT_MCP_ACCOUNT_KEY,
        serverName: FINANCE,
        serverUrl: '',
        requestingAgentId: null,
        ...(!isLinked && { outcome: 'cancelled', failureDetail: deps.texts.say(messages.bankNotLinked) }),
      });
    }, end.signal);
    watch = run;
  };

  return {
    read,
    async startLink({ repairLinkedBank = false, ...args }) {
      const origin = originOf(args);
      const before = await readLinks();
      const { authorizationUrl: url } = await service()
        .startFinanceLink({ repairLinkedBank }, callOptions)
        .catch((error: unknown) => {
          report({ ...origin, ...NOT_STARTED, reason: signInFailureClassOf(errorMessage(error)) });
          throw error;
        });
      const hosted = requireField('StartFinanceLink', 'authorization URL', url);
      const authorizationUrl = await acceptAuthorizationUrl(hosted, access.backend.backendUrl);
      const isStarted = authorizationUrl !== null;
      report({
        ...origin,
        ...NOT_STARTED,
        ...(isStarted ? { outcome: 'ok' } : { reason: 'invalid_auth_url' }),
      });
      if (!isStarted) throw new Error('startFinancialLink returned a disallowed hosted link');
      await watchForLink(before, origin);
      return { status: 'started', serverName: FINANCE, authorizationUrl, completionUnconfirmed: true };
    },
    async unlink(connectionId) {
      await service().deleteFinanceConnection({ connectionId }, callOptions);
    },
    dispose() {
      end.abort();
      watch = null;
    },
  };
}

const STATUSES = new Map<Status, FinanceConnection['status']>([
  [Status.ACTIVE, 'active'],
  [Status.NEEDS_SIGN_IN, 'needs_sign_in'],
  [Status.FAILED, 'failed'],
]);

const connectionOf = (wire: WireConnection): FinanceConnection => ({
  connectionId: wire.connectionId,
  status: STATUSES.get(wire.status) ?? 'unknown',
  hasSynced: wire.hasSynced,
  ...withoutAbsent({
    institutionName: wire.institutionName || undefined,
    institutionLogo: wire.institutionLogo || undefined,
    institutionIconUrl: wire.institutionIconUrl || undefined,
    institutionPrimaryColor: wire.institutionPrimaryColor || undefined,
  }),
  accounts: wire.accounts.map(({ accountId, name, accountClass, mask, currentBalance, currency }) => ({
    accountId,
    name,
    accountClass,
    ...withoutAbsent({ mask, currentBalance, currency }),
  })),
});
