import type { Authorization } from '../../foundation/local-tools/decideUse.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import type { OrvoBotUserComputerRequestFrame } from '../../proto/duzaziru/v1/user_computer_pb.js';
import { AI_TOOL_SOURCES, type ExecutorRequest } from '../executor/executorRequest.ts';

interface Authorized {
  approvalId?: string | undefined;
  authorizedByStanding: boolean;
  authorizedByApproval: boolean;
}

function consentOf({ approvalId, authorizedByStanding, authorizedByApproval }: Authorized) {
  const authorization: Authorization = authorizedByStanding
    ? 'standing'
    : authorizedByApproval
      ? 'approval'
      : 'none';
  return { approvalId, authorization };
}

/** Undefined for what this computer doesn't serve. */
export function executorRequestOf({
  requestId,
  frame,
}: OrvoBotUserComputerRequestFrame): ExecutorRequest | undefined {
  switch (frame.case) {
    case 'exec':
      return {
        kind: 'exec',
        requestId,
        serverMessageJson: frame.value.serverMessageJson,
        ...consentOf(frame.value),
      };
    case 'upload':
      return {
        kind: 'upload',
        requestId,
        path: frame.value.path,
        bytes: frame.value.data,
        ...consentOf(frame.value),
      };
    case 'download':
      return { kind: 'download', requestId, path: frame.value.path, ...consentOf(frame.value) };
    case 'retireApproval':
      return { kind: 'retire-approval', approvalId: frame.value.approvalId };
    case 'cancel':
      return { kind: 'cancel', requestId };
    case 'discoverAiTool': {
      const { source } = frame.value;
      if (!isOneOf(AI_TOOL_SOURCES, source)) return undefined;
      return { kind: 'discover-ai-tool', requestId, source, ...consentOf(frame.value) };
    }
    case 'messagesOp': {
      const { opJson, approvalId, sendKey, draftCard, authorizedByApproval } = frame.value;
      const op = parseJsonOrUndefined(opJson);
      if (!isUnknownRecord(op) || typeof op.kind !== 'string') return undefined;
      return {
        kind: 'messages-op',
        requestId,
        op: { ...op, kind: op.kind },
        approvalId,
        sendKey,
        ...(draftCard && { draftCard }),
        authorization: draftCard && authorizedByApproval ? 'approval' : 'none',
      };
    }
    case 'localTool': {
      const { toolId, inputJson, conversationId, approvalId } = frame.value;
      return { kind: 'local-tool', requestId, call: { toolId, inputJson, conversationId, approvalId } };
    }
    default:
      return undefined;
  }
}
