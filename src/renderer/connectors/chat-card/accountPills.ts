import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import type { AccountNames } from '../../client/integrations/accountNames.ts';
import { accountKeyOf, connectorKeyOf, identityOfKey } from '../../client/integrations/mcp/connectorKeys.ts';
import type { SignInHandoffEntry } from '../../client/integrations/mcp/signInHandoff.ts';
import { serverStatusLabel } from '../card/serverStatusLabel.ts';
import { text } from './messages.ts';

export interface AccountPillItem {
  key: string;
  row: McpServerSummary;
  label: string;
  detail?: string | undefined;
  isConnected: boolean;
  isDefault: boolean;
  statusLabel: string;
  /** Only while the account isn't connected. */
  handoff?: SignInHandoffEntry | undefined;
}

/** What the user calls the account, or else its address. */
export function accountLabelOf(
  row: McpServerSummary,
  say: Texts['say'],
  names: AccountNames,
): { label: string; detail?: string } {
  const accountKey = accountKeyOf(row);
  const account = row.accounts?.find((one) => accountKeyOf(one) === accountKey);
  const label =
    account?.displayName ??
    names[connectorKeyOf(row)] ??
    (accountKey === DEFAULT_MCP_ACCOUNT_KEY ? account?.accountEmail : undefined) ??
    (accountKey === DEFAULT_MCP_ACCOUNT_KEY ? say(text.defaultAccount) : (row.accountKey ?? accountKey));
  const detail =
    account?.displayDetail ?? (label === account?.accountEmail ? undefined : account?.accountEmail);
  return { label, ...(detail && { detail }) };
}

/** Includes accounts that are being added: they sign in before any list has them. */
function withNewAccounts(
  rows: readonly McpServerSummary[],
  handoffs: ReadonlyMap<string, SignInHandoffEntry>,
): McpServerSummary[] {
  const [first] = rows;
  if (!first) return [];
  const listed = new Set(rows.map(connectorKeyOf));
  const { serverIdentifier: server } = identityOfKey(connectorKeyOf(first));
  const { statusDetail: _, accounts: _accounts, ...others } = first;
  const added = [...handoffs.keys()].flatMap((key): McpServerSummary[] => {
    const { serverIdentifier, accountKey } = identityOfKey(key);
    if (listed.has(key) || serverIdentifier !== server) return [];
    return [{ ...others, status: 'needsAuth', accountKey, serverIdentifier: `${server}#${accountKey}` }];
  });
  return [...rows, ...added];
}

export function accountPillsOf(
  listed: readonly McpServerSummary[],
  handoffs: ReadonlyMap<string, SignInHandoffEntry>,
  say: Texts['say'],
  names: AccountNames,
): AccountPillItem[] {
  const rows = withNewAccounts(listed, handoffs);
  const named = rows.map((row) => ({ row, ...accountLabelOf(row, say, names) }));
  const isRepeated = (label: string) => named.filter((one) => one.label === label).length > 1;
  return named.map(({ row, label, detail }) => {
    const isConnected = row.status === 'connected';
    return {
      key: row.serverIdentifier,
      row,
      label,
      detail: detail ?? (isRepeated(label) && row.url ? URL.parse(row.url)?.host : undefined),
      isConnected,
      isDefault: accountKeyOf(row) === DEFAULT_MCP_ACCOUNT_KEY,
      statusLabel:
        row.status === 'needsAuth' ? say(text.signedOut) : serverStatusLabel(say, row.status, 'connect'),
      handoff: isConnected ? undefined : handoffs.get(connectorKeyOf(row)),
    };
  });
}
