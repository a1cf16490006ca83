import type { FinanceLinkStart, AuthCompletion } from '../../../contracts/host/connectors.ts';
import type { FinanceConnection, FinanceOverview } from '../../../contracts/host/finance.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { TambError } from '../../../foundation/errors/tambError.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  FinanceConnection_Status as Status,
  FinanceMethods,
  type FinanceConnection as WireConnection,
} from '../../../proto/duzaziru/v1/finance_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, requireMember } from '../../bot-services/clients/botClient.ts';
import { acceptAuthorizationUrl } from '../sign-in/authorizationUrl.ts';
import type { ReportSignInStep } from '../sign-in/signInReports.ts';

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
  clock: Clock;
}

const POLL_MS = 5000;
const MOST_POLLS = 180;
const FINANCE = 'finance';

export function createBanks(deps: BankDeps): Banks {
  const { access, report } = deps;
  const { service, callOptions } = botClient(FinanceService, deps);
  const polling = createPollingPolicy({
    name: 'finance-link-watch',
    intervalMs: POLL_MS,
    leading: false,
    clock: deps.clock,
  });
  let watch: PollingRun | null = null;

  const read = async (): Promise<FinanceOverview> => {
    const { connections, pendingLinkSessions } = await service().getFinanceOverview({}, callOptions);
    const nameOf = ({ institutionName, connectionId }: FinanceConnection) => institutionName ?? connectionId;
    return {
      connections: connections.map(connectionOf).sort((a, b) => nameOf(a).localeCompare(nameOf(b))),
      pendingLinkSessions,
    };
  };
  const signedInIds = async () =>
    (await read()).connections
      .filter(({ status }) => status === 'active')
      .map(({ connectionId }) => connectionId);

  /** The bank's page doesn't come back to the app, so the new link has to show by itself. */
  const watchForLink = (before: readonly string[], entryPoint: string | undefined) => {
    watch?.dispose();
    const step = { phase: 'token_stored', serverName: FINANCE, entryPoint } as const;
    let polls = 0;
    const run = polling.start(async () => {
      const isLinked = await signedInIds().then(
        (ids) => ids.some((id) => !before.includes(id)),
        () => false,
      );
      if (watch !== run || (!isLinked && ++polls < MOST_POLLS)) return;
      run.dispose();
      watch = null;
      if (!isLinked)
        return report({ ...step, outcome: 'timeout', error: TambError.connectorAuthAbandoned() });
      report({ ...step, outcome: 'ok', via: 'token' });
      deps.onSettled({
        serverId: FINANCE,
        accountKey: 'default',
        serverName: FINANCE,
        serverUrl: '',
        requestingAgentId: null,
      });
    });
    watch = run;
  };

  return {
    read,
    async startLink({ repairLinkedBank = false, entryPoint }) {
      const before = await signedInIds();
      const { authorizationUrl: url } = await service().startFinanceLink({ repairLinkedBank }, callOptions);
      const hosted = requireMember('StartFinanceLink', 'authorization URL', url);
      const authorizationUrl = acceptAuthorizationUrl(hosted, access.backend.backendUrl);
      const isStarted = authorizationUrl !== null;
      report({
        phase: 'flow_started',
        serverName: FINANCE,
        entryPoint,
        ...(isStarted ? { outcome: 'ok' } : { outcome: 'failed', reason: 'invalid_auth_url' }),
      });
      if (!isStarted) throw new Error('startFinancialLink returned a disallowed hosted link');
      watchForLink(before, entryPoint);
      return { status: 'started', serverName: FINANCE, authorizationUrl, completionUnconfirmed: true };
    },
    async unlink(connectionId) {
      await service().deleteFinanceConnection({ connectionId }, callOptions);
    },
    dispose() {
      watch?.dispose();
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
