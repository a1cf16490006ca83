import type { Texts } from '../../../foundation/messages/texts.ts';
import type { VoiceCallUsageRefusal } from '../../../foundation/voice-call/sessionPlan.ts';
import type { CallFailure } from '../../client/speech/calls/callFailure.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

export interface FailureText {
  title: string;
  detail?: string | undefined;
}

const LONGEST_DETAIL = 160;

/** Short and plain, as a system or service puts it. Codes, addresses and stacks are for logs. */
function displayable(detail: string): string | null {
  const line = detail.trim();
  const isTechnical = /[{}<>]|https?:|\bat \S+:\d+|^[\w/-]+$|^[a-z][\w/-]*: |^\w*Error\b|^\[/.test(line);
  return line === '' || line.length > LONGEST_DETAIL || isTechnical ? null : line;
}

/** `name`: of the Bot. `wasLive`: the call had begun. */
export function voiceCallFailureText(
  failure: CallFailure,
  { name, wasLive }: { name: string; wasLive: boolean },
  { say }: Texts,
): FailureText {
  const common = { title: say(text.failed), detail: say(text.failedDetail) };
  switch (failure.kind) {
    case 'realtime_connection_failed':
      return wasLive
        ? { title: say(text.brokeOff, { name }), detail: say(text.brokeOffDetail) }
        : { title: say(text.unreached, { name }), detail: say(text.unreachedDetail) };
    case 'realtime_rejected':
      return { title: say(text.rejected, { name }), detail: say(text.rejectedDetail) };
    case 'realtime_not_configured':
      return { title: say(text.notConfigured) };
    case 'offline':
      return { title: say(text.offline) };
    case 'microphone_prompt_unanswered':
      return { title: say(text.promptUnanswered), detail: say(text.promptUnansweredDetail) };
    case 'microphone_unavailable': {
      if (failure.problem === 'busy')
        return { title: say(text.microphoneBusy), detail: say(text.microphoneBusyDetail) };
      const detail = displayable(failure.detail);
      return {
        title: say(text.microphoneRefused),
        detail: detail === null ? undefined : say(text.microphoneRefusedDetail, { detail }),
      };
    }
    case 'unknown_failure':
    case 'usage_limit': {
      const detail = displayable(failure.detail);
      return detail === null ? common : { title: common.title, detail };
    }
  }
}

export function voiceCallUsageLimitText(
  of: { refusal: VoiceCallUsageRefusal; stage: 'start' | 'call'; detail: string; readAtMs: number },
  { say, locale }: Texts,
): { title: string; body?: string | undefined } {
  const { refusal, stage, detail, readAtMs } = of;
  const reset =
    refusal.limit === 'weekly' && refusal.nextResetMs > readAtMs
      ? say(text.limitReset, { when: dateText(refusal.nextResetMs, 'weekdayDayAndTime', locale) })
      : null;
  const shown = displayable(detail) ?? undefined;
  if (reset !== null)
    return stage === 'start'
      ? { title: say(text.limitReached), body: reset }
      : {
          title: say(text.limitReachedInCall),
          body: say(text.sentences, { first: say(text.limitReached), second: reset }),
        };
  return stage === 'start'
    ? { title: say(text.limitStart), body: shown }
    : { title: say(text.limitReachedInCall), body: shown ?? say(text.limitStart) };
}
