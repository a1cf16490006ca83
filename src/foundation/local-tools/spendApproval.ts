import { writeFileAtomicSync } from '../durable/atomicWrite.ts';
import { withFileLock } from '../durable/fileLock.ts';
import {
  type ApprovalDescription,
  type ApprovalFiles,
  approvalMatches,
  findLiveApproval,
  readListFile,
} from './approvals.ts';
import { type DecisionInput, isOfAnotherAccount } from './decideUse.ts';

const MAX_SPENT_IDS = 500;

export interface SpendInput
  extends ApprovalFiles,
    Pick<DecisionInput, 'serverAuthoritative' | 'accountScope' | 'nowMs'> {
  spentSendsPath: string;
  approvalId: string;
  /** Why the caller won't send, whatever was approved. */
  refusal?: string;
  describes: ApprovalDescription;
}

export type SpendOutcome =
  { kind: 'already-spent' | 'missing' | 'mismatch' | 'spent' } | { kind: 'blocked'; reason: string };

/** Uses an approval up, for all processes. Fails when it can't tell which ones were used. */
export const spendMacMailSendApproval = (input: SpendInput): Promise<SpendOutcome> =>
  withFileLock(input.spentSendsPath, (): SpendOutcome => {
    const { spentSendsPath, approvalId, refusal } = input;
    const spent = readListFile(spentSendsPath, 'spentIds');
    if (spent.includes(approvalId)) return { kind: 'already-spent' };
    if (refusal !== undefined) return { kind: 'blocked', reason: refusal };
    const approval = findLiveApproval(input, approvalId, input.nowMs ?? Date.now());
    if (!approval) return { kind: 'missing' };
    if (!approvalMatches(approval, input.describes) || isOfAnotherAccount(approval, input))
      return { kind: 'mismatch' };
    const spentIds = [...spent, approvalId].slice(-MAX_SPENT_IDS);
    writeFileAtomicSync(spentSendsPath, JSON.stringify({ spentIds }), { mode: 0o600 });
    return { kind: 'spent' };
  });
