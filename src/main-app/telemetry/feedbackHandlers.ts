import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { FeedbackReport } from '../../foundation/model/accounts/feedbackReport.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { AccountChangedFailure, backendAccessForSlot } from '../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { isRateLimitConnectError } from '../accounts/backend/connectErrors.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { analyticsClient } from './analyticsClient.ts';
import { machineFactsForFeedback } from './machineFacts.ts';

export interface FeedbackDeps {
  core: Pick<HostCore, 'mainWindows' | 'runtime'>;
  access: BackendAccess;
}

const TIMEOUT_MS = 15_000;

/** Sends what the user writes about the app. A repeated attempt names the same submission, which counts once. */
export const feedbackHandlers = ({ core, access }: FeedbackDeps) =>
  ({
    async submitFeedback(report) {
      const { accountSlot, submissionId, message, conversationId } = report;
      const client = analyticsClient(backendAccessForSlot(access, accountSlot));
      const submission = {
        submissionId,
        message,
        ...(conversationId !== undefined && { conversationId }),
        about: await aboutOf(report, core),
      };
      try {
        await client.submitFeedback(submission, { timeoutMs: TIMEOUT_MS });
        return { ok: true };
      } catch (error) {
        reportDesktopEdgeFailure('feedback-submit', 'submit', error);
        return { ok: false, code: codeOf(error) };
      }
    },
  }) satisfies Partial<MainEdgeHandlers>;

async function aboutOf(report: FeedbackReport, core: FeedbackDeps['core']) {
  if (report.kind === 'voice-call') {
    const { rating, ...call } = report.voiceCall;
    return { case: 'voiceCall', value: { ...call, isGood: rating === 'up' } } as const;
  }
  const { includeDiagnostics, wantsResponse } = report;
  const machine = includeDiagnostics ? await machineFactsForFeedback(core) : undefined;
  return {
    case: 'general',
    value: { ...(wantsResponse !== undefined && { wantsResponse }), ...(machine && { machine }) },
  } as const;
}

function codeOf(error: unknown): string {
  if (error instanceof AccountChangedFailure) return 'account-changed';
  return isRateLimitConnectError(error) ? 'busy' : 'unavailable';
}
