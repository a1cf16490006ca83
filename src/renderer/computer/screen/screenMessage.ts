import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export interface ScreenMessageInput {
  hostPhase: BoxHostPhase;
  isScreenLoading: boolean;
  isScreenUnavailable: boolean;
  subjectLabel: string;
  emptyMessage: string | null;
  isEmptyLoading: boolean;
  pullPercent: number | null;
}

export interface DesktopScreenMessage {
  message: string;
  progressPercent: number | null;
  isBusy: boolean;
  hasRetry: boolean;
}

/** What is shown instead of a screen that isn't there. */
export function desktopScreenMessageOf(say: Texts['say'], input: ScreenMessageInput): DesktopScreenMessage {
  const { subjectLabel: name, emptyMessage, pullPercent } = input;
  const still = { progressPercent: null, isBusy: false, hasRetry: false };
  if (input.hostPhase === 'away' && emptyMessage === null) return { ...still, message: say(text.away) };
  if (input.isScreenLoading) return { ...still, message: say(text.loading, { name }), isBusy: true };
  if (input.isScreenUnavailable)
    return { ...still, message: say(text.unavailable, { name }), hasRetry: true };
  if (pullPercent === null)
    return { ...still, message: emptyMessage ?? say(text.empty), isBusy: input.isEmptyLoading };
  return { ...still, message: say(text.downloading), progressPercent: pullPercent, isBusy: true };
}
