import type { HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { FencedAccount } from '../../accounts/accountFence.ts';
import type { HostSettingsFence } from '../../accounts/box-settings/boxHostSettings.ts';
import {
  confirmedFieldPush,
  FIELD_PUSH_WAITS,
} from '../../bot-services/synced-settings/confirmedFieldPush.ts';
import type { BoxArea } from '../../box/area.ts';
import { localMcpSettings, mcpSettingsPatch } from '../../box/settings/mcpSettingsExchange.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

export interface BoxPushDeps {
  account: FencedAccount;
  settings: Pick<
    TrackedDesktopSettingsStore,
    | 'getMcpCustomInstructionsByServerId'
    | 'getMcpDisabledToolsByServerId'
    | 'getToolPermissions'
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

/** Brings what the user has told Bots about their connectors to the box. A later change takes an earlier one along. */
export function createBoxPush({ account, settings, box, registry, clock }: BoxPushDeps): () => void {
  const wait = createRetryPolicy({ ...FIELD_PUSH_WAITS, clock });
  let newest: object | null = null;

  const byShownName = async (byServerId: Readonly<Record<string, string>>) => {
    const named = Object.entries(byServerId).map(async ([serverId, text]) => {
      const row = await registry.resolveDisplayServer(serverId);
      return row && text !== '' ? [[row.name, text]] : [];
    });
    return Object.fromEntries((await Promise.all(named)).flat());
  };
  /** An older box doesn't answer the instructions that stand by server, and gets them by name. */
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

  return () => {
    const { scope } = account;
    if (scope === undefined) return;
    const push = {};
    newest = push;
    const reportAttemptFailure = (error: unknown) => reportMcpFailure('toggle-sync', error);
    const isCurrent = () => newest === push && !account.hasLeft() && box.accountScope() === scope;
    let sent = localMcpSettings(settings);
    void confirmedFieldPush({
      field: 'mcpDisabledToolsByServerId',
      readCurrent() {
        sent = localMcpSettings(settings);
        return mcpSettingsPatch(scope, sent);
      },
      async sync(patch) {
        const answer = await pushToBox(patch, { expectedAccountScope: scope, isCurrent });
        if (answer && !account.hasLeft())
          skipRefusedSettingsWrite(() => settings.setMcpSettingsInBox(sent), 'mcp-settings-push');
        return answer;
      },
      confirmed: (patch, answer) =>
        CONFIRMED.every((field) => areJsonValuesEqual(patch[field], answer[field] ?? {})),
      isCurrent,
      wait,
      reportAttemptFailure,
      reportExhausted: () => reportDesktopEdgeFailureClass('mcp', 'toggle-sync', 'exhausted'),
    }).catch(reportAttemptFailure);
  };
}
