import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import type { ReadView } from '../../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { LoginOwner } from '../../../commerce/vault/logins/loginVault.ts';
import { text } from './messages.ts';

const LOGINS = { name: 'team-bot-logins', copy: text.loginsFailed };

type VaultBot = Pick<AgentRow, 'name' | 'serverId'>;

/** Empty for a Bot without a server id, which has no vault. */
export const useTeamBotLogins = ({ serverId }: VaultBot): ReadView<VaultCredential[]> =>
  useKeyedStoreRead(LOGINS, serverId, useClient().teamBotLogins);

export const loginOwnerOf = ({ name: botName, serverId = '' }: VaultBot): LoginOwner => ({
  kind: 'team-bot',
  serverId,
  botName,
});
