import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { createApprovalRecorder } from '../../foundation/local-tools/approvals.ts';
import { localToolConsentPaths } from '../../foundation/local-tools/consentFiles.ts';
import { openLocalToolStandingGrants } from '../../foundation/local-tools/recipientAndAppGrants.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { retryTambMessagesPermission } from '../accounts/machines.ts';
import { createSignedInAccount } from '../accounts/signedInAccount.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { allowedAppHandlers } from './allowedAppHandlers.ts';
import { macHelperServices } from './mac/macHelperServices.ts';
import { messagesHandlers } from './messagesHandlers.ts';
import { followObsidianGate, obsidianHandlers } from './obsidianHandlers.ts';
import { consentHandlers } from './consentHandlers.ts';

/** What the user has allowed Bots to do on this computer. */
export function createLocalToolsArea({
  core,
  accounts,
  telemetry,
}: {
  core: HostCore;
  accounts: Pick<Accounts, 'access' | 'admission' | 'experiments'>;
  telemetry: Telemetry;
}): HostArea {
  const { clock, settings, folders, runtime, texts, getMachineId } = core;
  const { access, admission } = accounts;
  const account = createSignedInAccount({ getStatus: admission.getStatus, access, texts: texts.forPages });
  const paths = localToolConsentPaths(folders.userData);
  const approvals = createApprovalRecorder(paths.approvalsPath, clock);
  const grants = openLocalToolStandingGrants(paths.standingGrantsPath, (message) =>
    core.crashReports.captureMessage(message, { level: 'warn', tags: { area: 'standing-grants' } }),
  );

  function clearApprovals() {
    const cleared = attemptSync(approvals.clear);
    if (!cleared.ok) reportDesktopEdgeFailure('local-tool-approvals', 'clear', cleared.error);
  }
  // Clears the approvals of the last run. Nobody knows any more which of its answers arrived, so nobody would retire
  // the rest.
  clearApprovals();

  const revokeTexting = async () => {
    await grants.revokeAllForAction('send-imessage');
  };
  core.late.settingsReactions.set({
    onLocalToolPermissionNever: async () => approvals.clear(),
    onMessagesEnabledChanged: async (isEnabled) => (isEnabled ? undefined : revokeTexting()),
    onMessagesSendTurnedOff: revokeTexting,
  });

  followObsidianGate({ folder: folders.userData, settings, experiments: accounts.experiments });

  return {
    name: 'local-tools',
    handlers: [
      consentHandlers({ approvals, grants, settings, getMachineId, clock }),
      allowedAppHandlers({ grants, settings, hasComputerUse: runtime.facts.platform === 'darwin' }),
      messagesHandlers({ grants, settings, isMac: runtime.facts.platform === 'darwin' }),
      obsidianHandlers({
        folder: folders.userData,
        settings,
        pickFolder: () =>
          runtime.system.pickFile({ over: core.mainWindows.current() ?? undefined, picks: 'folder' }),
      }),
      ...macHelperServices(core, accounts.experiments, telemetry),
      {
        retryMessagesPermissionCard: (retry) =>
          account.read(async (_, accountSlot) => ({
            woken: await retryTambMessagesPermission(access, { accountSlot, retry }),
          })),
      },
    ],
    noteAccountDeparted: clearApprovals,
    noteTeamChanged: null,
  };
}
