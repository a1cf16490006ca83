import type { PhoneCall } from '../../../card-formats/phoneCall.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { talkLengthText } from '../../platform/messages/dateTexts.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';

export type OutboundControl = 'transfer' | 'hang_up' | 'retry_recording';

export type StatusDetail = { kind: 'text'; text: string } | { kind: 'live'; sinceMs: number };

const wasAnswered = (call: PhoneCall): boolean =>
  call.connectedAtMs !== undefined || call.outcome === 'answered';

export const wasHandedOff = ({ endReason }: PhoneCall): boolean => endReason === 'handed_off';

/** How a phone call stands. `pending`: what the user has just asked for. */
export function phoneCallStatusDetail(
  call: PhoneCall,
  pending: OutboundControl | null,
  texts: Texts,
): StatusDetail {
  const { say } = texts;
  const words = (shown: string): StatusDetail => ({ kind: 'text', text: shown });
  const transferred = () =>
    words(
      call.transferTargetName
        ? say(text.transferredTo, { target: call.transferTargetName })
        : say(text.transferredToYou),
    );
  if (call.status === 'ended') {
    if (!wasAnswered(call))
      return words(say(call.outcome === 'failed' ? text.failedToConnect : text.noAnswer));
    if (wasHandedOff(call)) return transferred();
    return words(
      call.durationMs === undefined
        ? say(sharedText.ended)
        : say(sharedText.endedAfter, { length: talkLengthText(call.durationMs, texts) }),
    );
  }
  if (pending === 'hang_up') return words(say(text.endingCall));
  if (call.status === 'in_progress' && wasHandedOff(call)) return transferred();
  if (pending === 'transfer' || call.isTransferring) return words(say(text.connectingYou));
  if (call.status === 'dialing' || call.connectedAtMs === undefined) return words(say(text.dialling));
  return { kind: 'live', sinceMs: call.connectedAtMs };
}
