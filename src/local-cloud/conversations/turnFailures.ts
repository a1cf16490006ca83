import { create } from '@bufbuild/protobuf';
import { TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID } from '../../foundation/model/accounts/usageAction.ts';
import {
  ErrorDetails_Error as DetailsError,
  ErrorDetails_DetailsSchema,
} from '../../proto/duzaziru/v1/shared_pb.js';
import { OrvoBotTurnFailureAccount, OrvoBotTurnFailureCode } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { TurnFailure } from '../world/accounts.ts';
import { frameOf, type WatchFrame } from './transcriptRows.ts';

/** Failures that the backend names in the error's details instead of by a code of its own. */
const detailsErrors: Record<string, DetailsError> = {
  inference_hook_blocked: DetailsError.INFERENCE_HOOK_BLOCKED,
  inference_hook_unavailable: DetailsError.INFERENCE_HOOK_UNAVAILABLE,
  model_region_unsupported: DetailsError.MODEL_REGION_UNSUPPORTED,
};

const usageOffer = create(ErrorDetails_DetailsSchema, {
  title: 'You’ve reached your usage limit',
  buttons: [
    // One of the account's own offers.
    { label: 'Upgrade to Max', action: { case: 'upgrade', value: 'max' } },
    {
      label: 'Buy credits',
      action: {
        case: 'clientAction',
        value: { commandId: TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID },
      },
    },
  ],
});

export function turnFailedFrame(failure: TurnFailure, nowMs: number): WatchFrame {
  const { agentId, sessionId, turnId, summary, promptSeq } = failure;
  const name = failure.code.toUpperCase() as keyof typeof OrvoBotTurnFailureCode;
  const error = detailsErrors[failure.code];
  const rollBack = failure.code === 'provider_content_blocked' && { fromSeq: BigInt(promptSeq) };
  const offer = failure.code === 'usage_limit' && { title: usageOffer.title, buttons: usageOffer.buttons };
  return frameOf({
    case: 'turnFailed',
    value: {
      agentId,
      sessionId,
      turnId,
      summary,
      code: OrvoBotTurnFailureCode[name] ?? OrvoBotTurnFailureCode.UNSPECIFIED,
      account: OrvoBotTurnFailureAccount.OWNER,
      failedAtMs: BigInt(nowMs),
      ...((error || rollBack || offer) && {
        errorDetails: {
          ...(error && { error }),
          details: { detail: summary, ...offer, ...(rollBack && { rollBack }) },
        },
      }),
    },
  });
}
