import type { MessageInitShape } from '@bufbuild/protobuf';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  OrvoBotUserComputerMessagesConsentVerdict as ConsentVerdict,
  type OrvoBotUserComputerResponseFrameSchema,
} from '../../proto/duzaziru/v1/user_computer_pb.js';
import type { ExecutorResponse } from '../executor/executorResponse.ts';
import { ANSWER_BUDGET_MS, FILE_BUDGET_MS } from './providerTiming.ts';

type FrameCase = NonNullable<MessageInitShape<typeof OrvoBotUserComputerResponseFrameSchema>['frame']>;

/** A response frame on its way to the backend. */
export interface Reply {
  requestId: string;
  frame: FrameCase;
  size: number;
  /** How long the reply is kept while submits fail. Only a request's final answer has one. */
  budgetMs?: number | undefined;
  /** When its first failed submit began. */
  failingSince?: number;
}

const PIECE_BYTES = 512 * 1024;
const CLOSING_SHELL_EVENTS = ['exit', 'backgrounded', 'rejected', 'permissionDenied'];

const hasAnyOf = (message: unknown, names: readonly string[]) =>
  isUnknownRecord(message) && names.some((name) => name in message);

function closesExec(message: unknown): boolean {
  if (!isUnknownRecord(message)) return false;
  if ('shellStream' in message) return hasAnyOf(message.shellStream, CLOSING_SHELL_EVENTS);
  return Object.keys(message).some((name) => name.endsWith('Result'));
}

const wholeMs = (ms: number | undefined) => (ms === undefined ? undefined : Math.max(0, Math.round(ms)));

/** `firstSeq` counts the pieces of the request's file that went before. */
export function repliesOf(response: ExecutorResponse, firstSeq = 0): Reply[] {
  const { requestId } = response;
  const one = (frame: FrameCase, text = '', budgetMs?: number) => [
    { requestId, frame, size: text.length, budgetMs },
  ];
  switch (response.kind) {
    case 'client': {
      const messageJson = JSON.stringify(response.message);
      const budgetMs = closesExec(response.message) ? ANSWER_BUDGET_MS : undefined;
      return one({ case: 'client', value: { messageJson } }, messageJson, budgetMs);
    }
    case 'control': {
      const messageJson = JSON.stringify(response.message);
      const budgetMs = hasAnyOf(response.message, ['throw', 'streamClose']) ? ANSWER_BUDGET_MS : undefined;
      return one(
        { case: 'control', value: { messageJson, cwdState: response.cwdState } },
        messageJson,
        budgetMs,
      );
    }
    case 'file': {
      const { bytes = new Uint8Array(), hasMore } = response;
      const count = Math.max(1, Math.ceil(bytes.length / PIECE_BYTES));
      return Array.from({ length: count }, (_, index) => {
        const data = bytes.subarray(index * PIECE_BYTES, (index + 1) * PIECE_BYTES);
        const [seq, last] = [firstSeq + index, !hasMore && index === count - 1];
        const budgetMs = last && seq === 0 ? FILE_BUDGET_MS : undefined;
        return {
          requestId,
          frame: { case: 'file', value: { data, seq, last } },
          size: data.length,
          budgetMs,
        };
      });
    }
    case 'file-error':
      return one({ case: 'fileError', value: { error: response.error } }, response.error, FILE_BUDGET_MS);
    case 'messages-accepted':
      return one({ case: 'messagesAccepted', value: {} });
    case 'messages-consent-result': {
      const reason = response.verdict.kind === 'refused' ? response.verdict.reason : undefined;
      const verdict = reason === undefined ? ConsentVerdict.ASK : ConsentVerdict.REFUSED;
      return one({ case: 'messagesConsentResult', value: { verdict, reason } }, reason, ANSWER_BUDGET_MS);
    }
    case 'messages-result': {
      const value = {
        resultJson: JSON.stringify(response.result),
        daemonMs: wholeMs(response.daemonMs),
        helperMs: wholeMs(response.helperMs),
        sqliteMs: wholeMs(response.sqliteMs),
      };
      return one({ case: 'messagesResult', value }, value.resultJson, ANSWER_BUDGET_MS);
    }
    case 'messages-error':
      return one(
        { case: 'messagesError', value: { error: response.error } },
        response.error,
        ANSWER_BUDGET_MS,
      );
    case 'local-tool-accepted':
      return one({ case: 'localToolAccepted', value: { permissionGranted: response.permissionGranted } });
    case 'local-tool-permission-pending':
      return one({ case: 'localToolPermissionPending', value: { reason: response.reason } }, response.reason);
    case 'local-tool-result': {
      const value = { outputJson: '', error: '', ...response.outcome };
      return one({ case: 'localToolResult', value }, value.outputJson + value.error, ANSWER_BUDGET_MS);
    }
  }
}
