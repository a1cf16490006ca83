import type { TambErrorCode } from '../../../../../foundation/errors/errorCodes.ts';
import {
  ORVO_BOT_TOOL_NAMES,
  type OrvoBotToolName,
} from '../../../../../foundation/model/bots/botToolNames.ts';
import { isKeyOf } from '../../../../../foundation/validate/records.ts';
import { CLIENT_RESTORE_OUTCOMES, CLIENT_RESTORE_STAGES, PAGE_BOUNDARIES } from '../../../reportValues.ts';
import { BOUNDARY_ERROR_CLASSES } from '../../boundaryErrorClasses.ts';
import { report, variants } from '../../reportShape.ts';
import { absent, atLeast0, codeToken, member, optional, positive } from '../../rules.ts';

export const clientResource = report({
  domain: codeToken,
  operation: codeToken,
  state: member(['failed', 'recovered']),
  failureCode: codeToken,
  boundary: codeToken,
  retryOwner: optional(codeToken),
  transportKind: optional(codeToken),
  failedMs: optional(atLeast0),
  tool: optional((value): value is OrvoBotToolName => isKeyOf(ORVO_BOT_TOOL_NAMES, value)),
});

export const policyStopped = report({
  policyName: codeToken,
  reason: member(['tick-failed', 'run-failed']),
  errorClass: codeToken,
});

export const rendererBoundaryCaught = report({
  boundary: member(PAGE_BOUNDARIES),
  errorClass: codeToken,
  occurrence: positive,
});

export const paneBoundary = report({
  pane: member(['transcript']),
  errorClass: member(BOUNDARY_ERROR_CLASSES),
  occurrence: positive,
});

export const clientRestore = report({
  outcome: member(CLIENT_RESTORE_OUTCOMES),
  stage: member(CLIENT_RESTORE_STAGES),
  errorClass: optional(codeToken),
  generation: positive,
  elapsedMs: atLeast0,
});

const causes = <const Code extends TambErrorCode>(...codes: Code[]) => member(codes);
const queued = { queuedMs: atLeast0, queueDepth: atLeast0 };

/** A prompt that had to wait before it could go out. */
export const sendQueuedFlush = variants('outcome', {
  delivered: report({ ...queued, cause: absent }),
  superseded: report({ ...queued, cause: causes('TAMB-E0405') }),
  expired: report({ ...queued, cause: causes('TAMB-E0406') }),
  flush_failed: report({ ...queued, cause: causes('TAMB-E0402', 'TAMB-E0403', 'TAMB-E0404') }),
});
