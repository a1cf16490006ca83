import type {
  BotPlugin,
  BotPlugins,
  PluginCredential,
  PluginSkill,
} from '../../../contracts/host/botContents.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type OrvoBotAgentMarketplace,
  type OrvoBotAgentPlugin,
  type OrvoBotAgentPluginSkill,
  OrvoBotConnectorType,
  OrvoBotDelegatedCredentialState as State,
  OrvoBotPluginCredentialAction as Action,
  OrvoBotPluginCredentialSource as Source,
} from '../../../proto/duzaziru/v1/agent_plugins_pb.js';

const SOURCES = new Map<Source, PluginCredential['source']>([
  [Source.PER_USER, 'per_user'],
  [Source.SERVICE_ACCOUNT, 'service_account'],
  [Source.DELEGATED, 'delegated'],
]);
const STATES = new Map<State, NonNullable<PluginCredential['delegated']>['state']>([
  [State.ACTIVE, 'active'],
  [State.NEEDS_RECONNECT, 'needs_reconnect'],
  [State.TURNED_OFF_BY_ADMIN, 'turned_off_by_admin'],
  [State.DELEGATOR_INACTIVE, 'delegator_inactive'],
  [State.DELEGATOR_DISCONNECTED, 'delegator_disconnected'],
]);
const ACTIONS = new Map<Action, PluginCredential['allowedActions'][number]>([
  [Action.CONNECT_SERVICE_ACCOUNT, 'connect_service_account'],
  [Action.USE_DELEGATED_AUTH, 'use_delegated_auth'],
  [Action.REPLACE_DELEGATED_AUTH, 'replace_delegated_auth'],
  [Action.REMOVE_CREDENTIAL, 'remove_credential'],
]);

export function skillOf(wire: OrvoBotAgentPluginSkill): PluginSkill {
  const { name, description, sourcePath, sourceUrl = null, content = null, environments } = wire;
  return { name, description, sourcePath, sourceUrl, content, environments };
}

function credentialOf(wire: OrvoBotAgentPlugin): PluginCredential | undefined {
  const source = SOURCES.get(wire.credentialSource);
  if (!source) return undefined;
  const lent = wire.delegatedCredential;
  return {
    source,
    delegated: lent
      ? {
          delegatorDisplayName: lent.delegatorDisplayName,
          delegatorAvatarUrl: lent.delegatorAvatarUrl ?? null,
          delegatorIsViewer: lent.delegatorIsViewer,
          state: STATES.get(lent.state) ?? 'unknown',
        }
      : null,
    allowedActions: wire.credentialAllowedActions.flatMap((action) => ACTIONS.get(action) ?? []),
    supportsServiceAccount: wire.supportsServiceAccount,
  };
}

const pluginOf = (wire: OrvoBotAgentPlugin): BotPlugin => ({
  pluginId: String(wire.pluginId),
  name: wire.name,
  displayName: wire.displayName,
  description: wire.description,
  installMode: wire.installMode,
  variableNames: wire.variableNames,
  mcpServerNames: wire.mcpServerNames,
  logoUrl: wire.logoUrl ?? null,
  ownedByMarketplace: wire.ownedByMarketplace,
  hasConfiguredVariables: wire.hasConfiguredVariables,
  isDeprecated: wire.isDeprecated,
  isBotSkills: wire.isBotSkills,
  skills: wire.skills.map(skillOf),
  connectorType: wire.connectorType === OrvoBotConnectorType.TEAM ? 'team' : 'user',
  ...withoutAbsent({
    variablesJson: wire.variablesJson,
    mcpConfigJson: wire.mcpConfigJson,
    credential: credentialOf(wire),
  }),
});

export const pluginsOf = ({
  marketplace,
  plugins,
}: {
  marketplace?: OrvoBotAgentMarketplace | undefined;
  plugins: OrvoBotAgentPlugin[];
}): BotPlugins => ({
  marketplace: marketplace
    ? {
        marketplaceId: String(marketplace.marketplaceId),
        displayName: marketplace.displayName,
        description: marketplace.description,
      }
    : null,
  plugins: plugins.map(pluginOf),
});
