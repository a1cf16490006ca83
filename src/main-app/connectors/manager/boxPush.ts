import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { mcpToolPermissionScope } from '../../../foundation/mcp/serverIds.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import type { McpSettings } from '../../../main-core/settings/mcpSettings.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { FencedAccount } from '../../accounts/accountFence.ts';
import type { HostSettingsFence } from '../../accounts/box-settings/boxHostSettings.ts';
import {
  confirmedFieldPush,
  FIELD_PUSH_WAITS,
} from '../../bot-services/synced-settings/confirmedFieldPush.ts';
import type { BoxArea } from '../../box/area.ts';
import { localMcpSettings, mcpSettingsPatch, mergedWithBox } from '../../box/settings/mcpSettingsExchange.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

export interface BoxPushDeps {
  account: FencedAccount;
  settings: Pick<
    TrackedDesktopSettingsStore,
    | 'getMcpCustomInstructionsByServerId'
    | 'getMcpDisabledToolsByServerId'
    | 'getToolPermissions'
    | 'getMcpSettingsInBox'
    | 'setMcpSettingsInBox'
  >;
  box: Pick<BoxArea, 'hostSettings' | 'accountScope'>;
  registry: Pick<McpServerRegistry, 'resolveDisplayServer'>;
  clock: Clock;
}

const CONFIRMED = [
  'mcpCustomInstructionsByServerId',
  'mcpDisabledToolsByServerId',
  'toolPermissions',
] as const;

/** Given the servers whose rules, or instructions, are known to be the newest. */
export type PushToBox = (newestHere?: { rules?: Iterable<string>; instructions?: Iterable<string> }) => void;

/** Brings what the user has told Bots about their connectors to the box. A later change takes an earlier one along. */
export function createBoxPush({ account, settings, box, registry, clock }: BoxPushDeps): PushToBox {
  const wait = createRetryPolicy({ ...FIELD_PUSH_WAITS, clock });
  let newest: object | null = null;
  /** Servers whose newest rules, or instructions, the box hasn't confirmed. */
  const unconfirmed = { rules: new Set<string>(), instructions: new Set<string>() };

  /** The box takes everything at once, and may have some from another computer that isn't known here yet. */
  function withNewsFromElsewhere(
    inBox: BoxHostSettings,
    { scope, ours }: { scope: AccountScope; ours: McpSettings },
  ): McpSettings {
    const merged = mergedWithBox(inBox, { scope, ours, agreed: settings.getMcpSettingsInBox() });
    return {
      instructions: withOwn(merged.instructions, ours.instructions, unconfirmed.instructions),
      disabledTools: withOwn(merged.disabledTools, ours.disabledTools, unconfirmed.rules),
      scopes: withOwn(
        merged.scopes,
        ours.scopes,
        new Set([...unconfirmed.rules].map(mcpToolPermissionScope)),
      ),
    };
  }

  const byShownName = async (byServerId: Readonly<Record<string, string>>) => {
    const named = Object.entries(byServerId).map(async ([serverId, text]) => {
      const row = await registry.resolveDisplayServer(serverId);
      return row && text !== '' ? [[row.name, text]] : [];
    });
    return Object.fromEntries((await Promise.all(named)).flat());
  };
  /** An older box doesn't know instructions by server id, and gets them by name. */
  async function pushToBox(patch: HostSettingsPatch, fence: HostSettingsFence) {
    const answer = await box.hostSettings.push(patch, fence);
    const instructions = patch.mcpCustomInstructionsByServerId ?? {};
    if (
      !answer ||
      answer.mcpCustomInstructionsByServerId !== undefined ||
      Object.keys(instructions).length === 0
    )
      return answer;
    const { mcpCustomInstructionsAccountScope } = patch;
    const mcpCustomInstructions = await byShownName(instructions);
    const named = await box.hostSettings.push(
      { mcpCustomInstructionsAccountScope, mcpCustomInstructions },
      fence,
    );
    const isKnown = areJsonValuesEqual(named?.mcpCustomInstructions ?? {}, mcpCustomInstructions);
    return named && isKnown ? { ...named, mcpCustomInstructionsByServerId: instructions } : named;
  }

  return ({ rules = [], instructions = [] } = {}) => {
    const { scope } = account;
    if (scope === undefined) return;
    for (const serverId of rules) unconfirmed.rules.add(serverId);
    for (const serverId of instructions) unconfirmed.instructions.add(serverId);
    const push = {};
    newest = push;
    const reportAttemptFailure = (error: unknown) => reportMcpFailure('toggle-sync', error);
    const isCurrent = () => newest === push && !account.hasLeft() && box.accountScope() === scope;
    let sent: HostSettingsPatch = {};
    void confirmedFieldPush({
      field: 'mcpDisabledToolsByServerId',
      // What is sent depends on what the box has by then.
      readCurrent: () => ({}),
      async sync() {
        const inBox = await box.hostSettings.read('person');
        const ours = localMcpSettings(settings);
        sent = mcpSettingsPatch(scope, withNewsFromElsewhere(inBox, { scope, ours }));
        const answer = await pushToBox(sent, { expectedAccountScope: scope, isCurrent });
        if (answer && !account.hasLeft())
          skipRefusedSettingsWrite(() => settings.setMcpSettingsInBox(ours), 'mcp-settings-push');
        return answer;
      },
      confirmed(_, answer) {
        const isConfirmed = CONFIRMED.every((field) => areJsonValuesEqual(sent[field], answer[field] ?? {}));
        if (isConfirmed && newest === push) for (const ids of Object.values(unconfirmed)) ids.clear();
        return isConfirmed;
      },
      isCurrent,
      wait,
      reportAttemptFailure,
      reportExhausted: () => reportDesktopEdgeFailureClass('mcp', 'toggle-sync', 'exhausted'),
    }).catch(reportAttemptFailure);
  };
}

const withOwn = <Value>(
  all: Readonly<Record<string, Value>>,
  ours: Readonly<Record<string, Value>>,
  own: ReadonlySet<string>,
): Readonly<Record<string, Value>> =>
  Object.fromEntries([
    ...Object.entries(all).filter(([key]) => !own.has(key)),
    ...Object.entries(ours).filter(([key]) => own.has(key)),
  ]);
