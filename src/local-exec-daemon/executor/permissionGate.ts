import { attemptSync } from '../../foundation/attemptSync.ts';
import { type ApprovalDescription, findLiveApproval } from '../../foundation/local-tools/approvals.ts';
import { readCurrentLocalToolSettings } from '../../foundation/local-tools/currentSettings.ts';
import {
  type Authorization,
  CONSENT_MISSING,
  decideLocalToolUse,
  PERMISSION_REFUSAL,
  type Verdict,
} from '../../foundation/local-tools/decideUse.ts';
import { localToolConsentPaths } from '../../foundation/local-tools/consentFiles.ts';
import { type SpendOutcome, spendMacMailSendApproval } from '../../foundation/local-tools/spendApproval.ts';
import type { ConsentLedger } from './consentLedger.ts';
import type { RequestOrigin } from './requestOrigin.ts';

export const NO_LONGER_SERVING = 'This computer has stopped taking requests.';
export const ALREADY_STARTED =
  'This request was already started once on this computer, and was not started again.';
const START_NOT_NOTED = "This computer couldn't note that the request starts, so it was not started.";

export interface LocalUse {
  requestId: string;
  /** Absent when the request can't be described. */
  describes: ApprovalDescription | undefined;
  approvalId?: string | undefined;
  authorization: Authorization;
}

/**
 * Decides for one origin. It reads settings, approvals, retirements and grants from disk each time and keeps nothing.
 * Its answers come at once, so that work can start in the turn in which it was allowed.
 */
export interface PermissionGate {
  decide(use: LocalUse): Verdict;
  /** The refusal to answer with, or undefined when the request may run. */
  isLocalUseBlocked(use: LocalUse): string | undefined;
  /** The same for work that must not happen twice: only one delivery of a request is let through. */
  claimStart(use: LocalUse): string | undefined;
  /** Releases work that was claimed, but is known not to have happened. */
  releaseStart(use: LocalUse): void;
  /** What forbids device tools altogether. Which app they may use is a question of its own. */
  isDeviceToolBlocked(approvalId: string | undefined): string | undefined;
  spendMailSend(approvalId: string, target: string): Promise<SpendOutcome>;
  retire(approvalId: string): void;
}

export interface GateDeps {
  userData: string;
  terminalsFolder: string;
  ledger: ConsentLedger;
  isRetired(): boolean;
}

export function createPermissionGate(
  { userData, terminalsFolder, ledger, isRetired }: GateDeps,
  { accountScope, serverAuthoritative }: RequestOrigin,
): PermissionGate {
  const known = { ...localToolConsentPaths(userData), accountScope, serverAuthoritative, terminalsFolder };
  const readSettings = () => readCurrentLocalToolSettings(userData, accountScope);
  const startKeyOf = ({ approvalId, requestId, describes }: LocalUse) =>
    JSON.stringify([accountScope, approvalId || [requestId], describes?.action, describes?.target]);

  const decide: PermissionGate['decide'] = ({ describes, approvalId, authorization }) => {
    if (isRetired()) return { kind: 'refused', reason: NO_LONGER_SERVING };
    const verdict = decideLocalToolUse({ ...known, ...readSettings(), describes, approvalId, authorization });
    // The approval was retired after the request had named it, so the backend's word in the request is out of date.
    return verdict.kind === 'allow' && approvalId && ledger.isRetired(approvalId) ? { kind: 'ask' } : verdict;
  };

  const isLocalUseBlocked = (use: LocalUse) => {
    const verdict = decide(use);
    if (verdict.kind === 'allow') return undefined;
    return verdict.kind === 'ask' ? CONSENT_MISSING : verdict.reason;
  };

  const isDeviceToolBlocked = (approvalId: string | undefined) => {
    if (isRetired()) return NO_LONGER_SERVING;
    const { permission, ceiling } = readSettings();
    if (permission === 'never' || ceiling === 'never') return PERMISSION_REFUSAL;
    return approvalId && ledger.isRetired(approvalId) ? CONSENT_MISSING : undefined;
  };

  return {
    decide,
    isLocalUseBlocked,
    isDeviceToolBlocked,
    claimStart(use) {
      const blocked = isLocalUseBlocked(use);
      if (blocked !== undefined) return blocked;
      const isFirst = attemptSync(() => ledger.noteStart(startKeyOf(use)));
      if (!isFirst.ok) return START_NOT_NOTED;
      return isFirst.value ? undefined : ALREADY_STARTED;
    },
    releaseStart: (use) => ledger.forgetStart(startKeyOf(use)),
    spendMailSend: (approvalId, target) =>
      spendMacMailSendApproval({
        ...known,
        approvalId,
        refusal: isDeviceToolBlocked(approvalId),
        describes: { action: 'send-mail', target },
      }),
    retire(approvalId) {
      const owner = findLiveApproval(known, approvalId, Date.now())?.accountScope ?? accountScope;
      if (owner === accountScope) ledger.retire(approvalId);
    },
  };
}
