import { isOneOf, isUnknownRecord } from '../../validate/records.ts';

export interface VoiceCallRating {
  callId: string;
  rating: 'up' | 'down';
  requestId?: string;
  realtimeConversationId?: string;
}

export type FeedbackReport = {
  accountSlot: string;
  message: string;
  submissionId: string;
  conversationId?: string;
} & (
  | { kind: 'general'; includeDiagnostics: boolean; wantsResponse?: boolean }
  | { kind: 'voice-call'; voiceCall: VoiceCallRating }
);

const SUBMISSION_ID = /^[0-9A-Za-z-]{1,64}$/;

export function parseFeedbackReport(value: unknown): FeedbackReport | null {
  if (!isUnknownRecord(value)) return null;
  const message = trimmedText(value.message, 10_000);
  const accountSlot = trimmedText(value.accountSlot, 512);
  const { submissionId, conversationId } = value;
  if (message === null || accountSlot === null) return null;
  if (typeof submissionId !== 'string' || !SUBMISSION_ID.test(submissionId)) return null;
  if (!isOptionalText(conversationId, 512)) return null;

  const common = { accountSlot, message, submissionId, ...(conversationId && { conversationId }) };
  switch (value.kind ?? 'general') {
    case 'general': {
      const includeDiagnostics = value.includeDiagnostics ?? false;
      const wantsResponse = value.wantsResponse ?? undefined;
      if (typeof includeDiagnostics !== 'boolean') return null;
      if (wantsResponse === undefined) return { ...common, kind: 'general', includeDiagnostics };
      if (typeof wantsResponse !== 'boolean') return null;
      return { ...common, kind: 'general', includeDiagnostics, wantsResponse };
    }
    case 'voice-call': {
      const voiceCall = parseVoiceCallRating(value.voiceCall);
      return voiceCall && { ...common, kind: 'voice-call', voiceCall };
    }
    default:
      return null;
  }
}

function parseVoiceCallRating(value: unknown): VoiceCallRating | null {
  if (!isUnknownRecord(value)) return null;
  const { callId, rating, requestId, realtimeConversationId } = value;
  if (!callId || !isOptionalText(callId, 128) || !isOneOf(['up', 'down'], rating)) return null;
  if (!isOptionalText(requestId, 128) || !isOptionalText(realtimeConversationId, 128)) return null;
  return {
    callId,
    rating,
    ...(requestId && { requestId }),
    ...(realtimeConversationId && { realtimeConversationId }),
  };
}

function trimmedText(value: unknown, maxLength: number): string | null {
  const text = typeof value === 'string' ? value.trim() : '';
  return text && text.length <= maxLength ? text : null;
}

const isOptionalText = (value: unknown, maxLength: number): value is string | undefined =>
  value === undefined || (typeof value === 'string' && value.length <= maxLength);
