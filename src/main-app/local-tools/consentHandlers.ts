import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import { localToolActionStanding } from '../../foundation/local-tools/actions.ts';
import { type ApprovalRecorder, macMailSendApprovalTarget } from '../../foundation/local-tools/approvals.ts';
import { standingGrantKeyOf } from '../../foundation/local-tools/grantSet.ts';
import { parseGrantLine, parseGrantRecipient } from '../../foundation/local-tools/sendTargets.ts';
import type { LocalToolStandingGrants } from '../../foundation/local-tools/recipientAndAppGrants.ts';
import { isTambLocalToolPermissionAdminEnforced } from '../../foundation/model/settings/localToolPermission.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

export interface ConsentDeps {
  approvals: ApprovalRecorder;
  grants: LocalToolStandingGrants;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope' | 'getLocalToolPermissionCeiling'>;
  getMachineId(): Promise<string>;
  clock: Pick<Clock, 'now'>;
}

const NOT_STORED = { stored: false };

const outcomeOf = (write: Promise<unknown>) =>
  write.then(
    () => ({ stored: true }),
    (error: unknown) => {
      reportDesktopEdgeFailure('local-tool-standing-grants', 'write', error);
      return NOT_STORED;
    },
  );

/** What a page may record about this computer. The account is read before any wait: the consent is that one's. */
export function consentHandlers({ approvals, grants, settings, getMachineId, clock }: ConsentDeps) {
  const isThisMachine = async (machineId: string | undefined) =>
    machineId === undefined || machineId === (await getMachineId());
  const forbidsAlways = () =>
    isTambLocalToolPermissionAdminEnforced('always', settings.getLocalToolPermissionCeiling());

  return {
    getMachineId,
    async recordLocalToolApproval({ approvalId: id, machineId, ...described }) {
      const accountScope = settings.getActiveAccountScope();
      invariant(machineId !== '', 'A local-tool approval needs its request id and action.');
      invariant(
        described.action !== 'send-mail',
        'A Mac Mail send is approved only from its draft card, through recordMacMailSendApproval.',
      );
      invariant(
        await isThisMachine(machineId),
        'A local-tool approval can only be recorded by its target machine.',
      );
      approvals.record({ id, ...described, accountScope });
    },
    async recordMacMailSendApproval({ approvalId: id, machineId, input }) {
      const accountScope = settings.getActiveAccountScope();
      invariant(input.to.length > 0, 'A Mac Mail send approval needs its id and the exact message.');
      invariant(
        await isThisMachine(machineId),
        'A Mac Mail send can only be approved on the Mac that sends it.',
      );
      approvals.record({ id, action: 'send-mail', target: macMailSendApprovalTarget(input), accountScope });
    },
    retireLocalToolApproval: async ({ approvalId }) => approvals.withdraw(approvalId),
    retireMacMailSendApproval: async ({ approvalId }) => approvals.withdraw(approvalId),
    clearLocalToolApprovals: async () => approvals.clear(),

    async recordLocalToolStandingGrant({ action, machineId, ...named }) {
      const accountScope = settings.getActiveAccountScope();
      if (!(await isThisMachine(machineId)) || localToolActionStanding(action) !== 'subject')
        return NOT_STORED;
      const recipient = parseGrantRecipient(named.recipient);
      if (recipient === null || accountScope === undefined || forbidsAlways()) return NOT_STORED;
      const recipientName = parseGrantLine(named.recipientName) ?? undefined;
      const grantedAtMs = clock.now();
      return outcomeOf(
        grants.grant({ scope: 'subject', action, recipient, recipientName, accountScope, grantedAtMs }),
      );
    },
    async getLocalToolActionGrant({ action }) {
      const accountScope = settings.getActiveAccountScope();
      return {
        granted: accountScope !== undefined && (await grants.has({ scope: 'action', action, accountScope })),
      };
    },
    async setLocalToolActionGrant({ action, granted }) {
      const accountScope = settings.getActiveAccountScope();
      if (localToolActionStanding(action) !== 'subject' || accountScope === undefined) return NOT_STORED;
      const grant = { scope: 'action', action, accountScope, grantedAtMs: clock.now() } as const;
      if (!granted) return outcomeOf(grants.revoke(standingGrantKeyOf(grant)));
      return forbidsAlways() ? NOT_STORED : outcomeOf(grants.grant(grant));
    },
  } satisfies Partial<MainEdgeHandlers>;
}
