import type {
  FinanceAccount,
  FinanceConnection,
  FinanceOverview,
} from '../../../../contracts/host/finance.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';

type ListedConnection = Omit<FinanceConnection, 'status' | 'accounts'> & { status: string };
type ListedAccount = FinanceAccount & Pick<FinanceConnection, 'connectionId' | 'institutionName'>;

const STATUSES = ['active', 'needs_sign_in', 'failed'] as const;

// LATER(connectors): the backend's two reads, which the schema doesn't have yet; answer `getFinanceOverview` with this.
/** The banks by name, each with its accounts. */
export function buildFinanceOverview(
  {
    connections,
    pendingLinkSessions,
  }: { connections: readonly ListedConnection[]; pendingLinkSessions: number },
  { accounts }: { accounts: readonly ListedAccount[] },
): FinanceOverview {
  const byId = new Map(connections.map((listed) => [listed.connectionId, connectionOf(listed)]));
  for (const account of accounts) {
    const { connectionId } = account;
    // The two lists are read apart, so an account can be ahead of its connection.
    const connection = byId.get(connectionId) ?? connectionOf({ ...account, status: '', hasSynced: true });
    connection.accounts.push(accountOf(account));
    byId.set(connectionId, connection);
  }
  return {
    connections: [...byId.values()].sort((a, b) => displayKeyOf(a).localeCompare(displayKeyOf(b))),
    pendingLinkSessions,
  };
}

const connectionOf = (listed: ListedConnection): FinanceConnection => ({
  connectionId: listed.connectionId,
  status: isOneOf(STATUSES, listed.status) ? listed.status : 'unknown',
  hasSynced: listed.hasSynced,
  ...withoutAbsent({
    institutionName: listed.institutionName || undefined,
    institutionLogo: listed.institutionLogo || undefined,
    institutionIconUrl: listed.institutionIconUrl || undefined,
    institutionPrimaryColor: listed.institutionPrimaryColor || undefined,
  }),
  accounts: [],
});

const accountOf = ({
  accountId,
  name,
  accountClass,
  mask,
  currentBalance,
  currency,
}: ListedAccount): FinanceAccount =>
  withoutAbsent({ accountId, name, accountClass, mask, currentBalance, currency });

const displayKeyOf = ({ institutionName, connectionId }: FinanceConnection) =>
  institutionName ?? connectionId;
