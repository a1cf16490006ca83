import { Code } from '@connectrpc/connect';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { mcpToolPermissionScope } from '../../../foundation/mcp/serverIds.ts';
import { mapValues } from '../../../foundation/mapValues.ts';
import type {
  ToolPermissionLevel,
  ToolPermissionPolicy,
} from '../../../foundation/model/connectors/toolPermissions.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import {
  type OrvoBotMcpServerToolPermissions,
  OrvoBotToolPermission as Wire,
  type OrvoBotToolPermissionPolicy,
} from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { FencedAccount } from '../../accounts/accountFence.ts';
import { type BotClientDeps, botClient, requireField } from '../../bot-services/clients/botClient.ts';
import { UserSettingsService } from '../../bot-services/clients/runtimeSettings.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { renamedToolsOf, type ServerToolRules, type ToolRuleGates } from '../tools/renamedTools.ts';
import { withOldNamesCleared } from '../tools/toggleTool.ts';
import type { PushToBox } from './boxPush.ts';
import type { PendingReset } from './pendingResets.ts';

type Settings = Pick<
  TrackedDesktopSettingsStore,
  | 'getMcpDisabledToolsByServerId'
  | 'setMcpDisabledToolsByServerId'
  | 'getToolPermissions'
  | 'setToolPermissions'
>;

/** What one account's Bots may do with the tools of its connectors. The backend decides; box and app hold copies. */
export interface ToolPermissions {
  save(change: ArgsOf<'setMcpToolPermissions'>): Promise<void>;
  /** Takes over what was changed on another computer. */
  adopt(): Promise<void>;
  /** For a server that is gone: if it comes back, it begins anew. */
  reset(serverId: string): Promise<void>;
  /** Tries again what is left of earlier resets, perhaps from before a restart. */
  resumeResets(): void;
}

export interface ToolPermissionDeps extends BotClientDeps {
  account: FencedAccount;
  settings: Settings;
  registry: Pick<McpServerRegistry, 'listServersForDisplay' | 'resolveDisplayServer'>;
  ruleGates: ToolRuleGates;
  /** The account's pending resets, by server. */
  unreset: Map<string, PendingReset>;
  keepUnreset(): void;
  pushToBox: PushToBox;
}

const resets = createRetryPolicy({
  name: 'mcp-rules-reset',
  initialDelayMs: 2000,
  maxDelayMs: 60_000,
  maxAttempts: 8,
  shouldRetry: (error) => !(error instanceof AccountChangedFailure),
});

type ServerRules = Pick<OrvoBotMcpServerToolPermissions, 'disabledTools' | 'policy'>;

export function createToolPermissions(deps: ToolPermissionDeps): ToolPermissions {
  const { account, settings, registry, unreset, keepUnreset } = deps;
  const { service, callOptions } = botClient(UserSettingsService, deps);
  /** So that each answer is the newest when it is stored. */
  const inOrder = createTaskQueue();
  /** Resets that an earlier session has left. */
  const inherited = new Map(unreset);

  const storedRules = () => ({
    disabled: mapValues(settings.getMcpDisabledToolsByServerId(), (tools) => tools.toSorted()),
    scopes: settings.getToolPermissions()?.scopes ?? {},
  });
  /** Null: the server has no rules any more. */
  const store = (changed: ReadonlyMap<string, ServerRules | null>) => {
    const disabled = new Map(Object.entries(settings.getMcpDisabledToolsByServerId()));
    const scopes = new Map(Object.entries(settings.getToolPermissions()?.scopes ?? {}));
    for (const [serverId, rules] of changed) {
      disabled.delete(serverId);
      scopes.delete(mcpToolPermissionScope(serverId));
      if (rules?.disabledTools.length) disabled.set(serverId, rules.disabledTools);
      if (rules?.policy) scopes.set(mcpToolPermissionScope(serverId), policyOf(rules.policy));
    }
    const before = storedRules();
    settings.setMcpDisabledToolsByServerId(Object.fromEntries(disabled));
    settings.setToolPermissions({ scopes: Object.fromEntries(scopes) });
    // A push wakes the box.
    if (!areJsonValuesEqual(before, storedRules())) deps.pushToBox({ rules: changed.keys() });
  };

  const rulesOf = (serverId: string) => ({
    disabled: ownMember(settings.getMcpDisabledToolsByServerId(), serverId) ?? [],
    tools: ownMember(settings.getToolPermissions()?.scopes ?? {}, mcpToolPermissionScope(serverId))?.tools,
  });
  const knownServerIds = () => [
    ...Object.keys(settings.getMcpDisabledToolsByServerId()),
    ...Object.keys(settings.getToolPermissions()?.scopes ?? {}).flatMap((scope) =>
      scope.startsWith(SCOPE_PREFIX) ? [scope.slice(SCOPE_PREFIX.length)] : [],
    ),
  ];
  /** What is blocked here, for servers that the backend's answer doesn't name. */
  const locallyBlockedBeside = (answered: readonly { serverId: string }[]) =>
    Object.entries(settings.getMcpDisabledToolsByServerId()).flatMap(([serverId, disabledTools]) =>
      answered.some((server) => server.serverId === serverId) ? [] : [{ serverId, disabledTools }],
    );
  const readBackend = () =>
    Promise.all([
      service().getOrvoBotMcpToolPermissions({}, callOptions),
      service().getOrvoBotUserMcpSettings({}, callOptions),
    ]);
  const rulesIn = ([{ servers }, { settings: alsoStored }]: Awaited<ReturnType<typeof readBackend>>) => ({
    policies: new Map(servers.map(({ serverId, policy }) => [serverId, policy])),
    blocked: blockedIn([...servers, ...(alsoStored?.servers ?? locallyBlockedBeside(servers))]),
  });
  async function readRulesOf(serverId: string): Promise<ServerToolRules> {
    const { policies, blocked } = rulesIn(await readBackend());
    account.requireHere();
    const policy = policies.get(serverId);
    return { disabled: [...(blocked.get(serverId) ?? [])], tools: policy && policyOf(policy).tools };
  }
  const forgetReset = (serverId: string) => {
    if (unreset.delete(serverId)) keepUnreset();
  };
  /**
   * A server that is listed has been added again since, perhaps on another computer, and its rules were decided there.
   */
  async function forgetInherited(): Promise<void> {
    if (inherited.size === 0) return;
    const { servers } = await registry.listServersForDisplay();
    account.requireHere();
    for (const { id } of servers) if (unreset.get(id) === inherited.get(id)) forgetReset(id);
    inherited.clear();
  }
  /** Takes the rules off the backend, too. */
  async function sendReset(serverId: string): Promise<void> {
    const removal = unreset.get(serverId);
    if (removal?.hasRules)
      await service()
        .setOrvoBotMcpToolPermissions(
          {
            serverId,
            tools: Object.fromEntries([...removal.tools].map((name) => [name, Wire.UNSPECIFIED])),
            reads: Wire.UNSPECIFIED,
            writes: Wire.UNSPECIFIED,
          },
          callOptions,
        )
        .catch((error: unknown) => {
          // A backend that knows neither server nor tools any more holds no rules for them.
          if (!isConnectError(error, Code.NotFound, Code.InvalidArgument)) throw error;
        });
    // The user may have added it again, and decided anew.
    if (unreset.get(serverId) === removal) forgetReset(serverId);
  }
  async function sendUntilDone(serverId: string, removal: PendingReset): Promise<void> {
    try {
      await resets.runWithRetry(() =>
        inOrder.run(async () => {
          account.requireHere();
          await forgetInherited();
          if (unreset.get(serverId) === removal) await sendReset(serverId);
        }),
      );
    } catch (error) {
      if (!account.hasLeft()) reportMcpFailure('remove-sync', error);
    }
  }
  const forgetThoseListedAgain = async () => {
    if (unreset.size === 0) return;
    for (const { id } of (await registry.listServersForDisplay()).servers) forgetReset(id);
  };

  return {
    save({ serverId, tools, reads, writes }) {
      const earlier = unreset.get(serverId);
      return inOrder.run(async () => {
        // The server was added again. What was decided before its removal must not come back beside the new rules.
        if (earlier && unreset.get(serverId) === earlier) await sendReset(serverId);
        const row = await registry.resolveDisplayServer(serverId);
        account.requireHere();
        const renamed = renamedToolsOf(row, deps.ruleGates);
        let change = withOldNamesCleared(tools, rulesOf(serverId), renamed);
        // The change also covers other tools, whose rules another computer may have changed since.
        if (Object.keys(change).length > Object.keys(tools).length)
          change = withOldNamesCleared(tools, await readRulesOf(serverId), renamed);
        const { server } = await service().setOrvoBotMcpToolPermissions(
          {
            serverId,
            tools: mapValues(change, wireLevelOf),
            ...(reads && { reads: wireLevelOf(reads) }),
            ...(writes && { writes: wireLevelOf(writes) }),
          },
          callOptions,
        );
        account.requireHere();
        const removal = unreset.get(serverId);
        // Without it, nobody knows what is still blocked.
        const rules = requireField('SetOrvoBotMcpToolPermissions', 'server', server);
        if (!removal) return store(new Map([[serverId, rules]]));
        removal.hasRules = true;
        for (const name of Object.keys(change)) removal.tools.add(name);
        keepUnreset();
      });
    },
    adopt: () =>
      inOrder.run(async () => {
        account.requireHere();
        await forgetInherited();
        // Otherwise, a server that was added again would get its old rules back.
        for (const serverId of unreset.keys())
          await sendReset(serverId).catch((error: unknown) => reportMcpFailure('remove-sync', error));
        account.requireHere();
        const answers = await readBackend();
        await forgetThoseListedAgain();
        account.requireHere();
        const { policies, blocked } = rulesIn(answers);
        store(
          new Map(
            [...new Set([...knownServerIds(), ...policies.keys(), ...blocked.keys()])].map((serverId) => [
              serverId,
              unreset.has(serverId)
                ? null
                : { disabledTools: [...(blocked.get(serverId) ?? [])], policy: policies.get(serverId) },
            ]),
          ),
        );
      }),
    async reset(serverId) {
      const rules = ownMember(settings.getToolPermissions()?.scopes ?? {}, mcpToolPermissionScope(serverId));
      const disabled = ownMember(settings.getMcpDisabledToolsByServerId(), serverId);
      const earlier = unreset.get(serverId);
      const removal = {
        tools: new Set([...(earlier?.tools ?? []), ...Object.keys(rules?.tools ?? {}), ...(disabled ?? [])]),
        hasRules: earlier?.hasRules === true || rules !== undefined || disabled !== undefined,
      };
      unreset.set(serverId, removal);
      keepUnreset();
      skipRefusedSettingsWrite(() => store(new Map([[serverId, null]])), 'mcp-rules-reset');
      await sendUntilDone(serverId, removal);
    },
    resumeResets() {
      for (const [serverId, removal] of unreset) void sendUntilDone(serverId, removal);
    },
  };
}

/** The backend keeps blocked tools in two places, each of which may lack some. */
function blockedIn(
  servers: readonly { serverId: string; disabledTools: readonly string[] }[],
): ReadonlyMap<string, ReadonlySet<string>> {
  const blocked = new Map<string, ReadonlySet<string>>();
  for (const { serverId, disabledTools } of servers)
    blocked.set(serverId, new Set([...(blocked.get(serverId) ?? []), ...disabledTools]));
  return blocked;
}

const SCOPE_PREFIX = mcpToolPermissionScope('');

const LEVELS = {
  auto_review: Wire.UNSPECIFIED,
  always_allow: Wire.ALWAYS_ALLOW,
  needs_approval: Wire.NEEDS_APPROVAL,
  blocked: Wire.BLOCKED,
} as const satisfies Record<ToolPermissionLevel, Wire>;

const wireLevelOf = (level: ToolPermissionLevel): Wire => LEVELS[level];

/** A level from a newer backend must not read as a freer one. */
const levelOf = (wire: Wire): ToolPermissionLevel =>
  (Object.keys(LEVELS) as ToolPermissionLevel[]).find((level) => LEVELS[level] === wire) ?? 'needs_approval';

const policyOf = ({ tools, reads, writes }: OrvoBotToolPermissionPolicy): ToolPermissionPolicy => ({
  tools: mapValues(tools, levelOf),
  reads: levelOf(reads),
  writes: levelOf(writes),
});
