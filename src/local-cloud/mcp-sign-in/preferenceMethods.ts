import type { MessageInitShape } from '@bufbuild/protobuf';
import { DraftsAndApprovalsMethods } from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { PluginsMethods } from '../../proto/duzaziru/v1/plugins_pb.js';
import {
  type OrvoBotMcpServerToolPermissionsSchema,
  OrvoBotToolPermission as Level,
  UserSettingsMethods,
} from '../../proto/duzaziru/v1/user_settings_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { installedPluginsOf } from '../mcp/accountServers.ts';
import { type ToolPolicy, toolPoliciesOf } from '../mcp/toolRules.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';

type Rules = MessageInitShape<typeof OrvoBotMcpServerToolPermissionsSchema>;

const rulesOf = (serverId: string, policy: ToolPolicy): Rules => ({
  serverId,
  disabledTools: Object.keys(policy.tools).filter((tool) => policy.tools[tool] === Level.BLOCKED),
  policy,
});

const sharedSpacesOf = (account: CloudAccount) =>
  account.keep('connectors in shared spaces', () => ({ serverIds: [] as string[] }));

/** What users have decided about their connectors. */
export const preferenceMethods = (parts: CloudParts) => [
  backendMethods('OrvoBotService', UserSettingsMethods, {
    getOrvoBotMcpToolPermissions: (_, context) => ({
      servers: Object.entries(toolPoliciesOf(callerOf(context)).byServer).map(([id, policy]) =>
        rulesOf(id, policy),
      ),
    }),
    setOrvoBotMcpToolPermissions({ serverId, tools, reads, writes }, context) {
      const account = callerOf(context);
      const { byServer } = toolPoliciesOf(account);
      const before = byServer[serverId] ?? { tools: {}, reads: Level.UNSPECIFIED, writes: Level.UNSPECIFIED };
      const merged = Object.entries({ ...before.tools, ...tools });
      const policy = {
        tools: Object.fromEntries(merged.filter(([, level]) => level !== Level.UNSPECIFIED)),
        reads: reads ?? before.reads,
        writes: writes ?? before.writes,
      };
      byServer[serverId] = policy;
      account.changes.tell({ kind: 'settings', fields: ['mcpServers'] });
      return { server: rulesOf(serverId, policy) };
    },
  }),
  backendMethods('OrvoBotService', DraftsAndApprovalsMethods, {
    // Here, Bots ask each time.
    clearOrvoBotConnectorAlwaysAllow: () => ({ clearedCount: 0 }),
    getOrvoBotConnectorSharedSpaceAllowlist: (_, context) => sharedSpacesOf(callerOf(context)),
    updateOrvoBotConnectorSharedSpaceAllowlist({ addServerIds, removeServerIds }, context) {
      const kept = sharedSpacesOf(callerOf(context));
      const ids = new Set([...kept.serverIds, ...addServerIds]);
      kept.serverIds = [...ids].filter((id) => !removeServerIds.includes(id));
      return kept;
    },
  }),
  backendMethods('DashboardService', PluginsMethods, {
    getTeamPluginPopularity: (_, context) => ({
      counts: installedPluginsOf(callerOf(context), parts).all.map(({ pluginId }, at) => ({
        pluginId: BigInt(pluginId),
        memberInstallCount: at + 1,
      })),
    }),
  }),
];
