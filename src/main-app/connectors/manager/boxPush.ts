import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/refusedWrites.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { FencedAccount } from '../../accounts/accountFence.ts';
import { confirmedFieldPush, FIELD_PUSH_WAITS } from '../../bot-services/host-settings/confirmedFieldPush.ts';
import type { BoxArea } from '../../box/area.ts';
import { localMcpSettings, mcpSettingsPatch } from '../../box/settings/mcpSettingsExchange.ts';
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
  clock: Clock;
}

const CONFIRMED = [
  'mcpCustomInstructionsByServerId',
  'mcpDisabledToolsByServerId',
  'toolPermissions',
] as const;

/** Brings what the user has told Bots about their connectors to the box. A later change takes an earlier one along. */
export function createBoxPush({ account, settings, box, clock }: BoxPushDeps): () => void {
  const wait = createRetryPolicy({ ...FIELD_PUSH_WAITS, clock });
  let newest: object | null = null;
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
        const answer = await box.hostSettings.push(patch, { expectedAccountScope: scope, isCurrent });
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
