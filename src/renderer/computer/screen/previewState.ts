import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { type BoxStatusInput, isComingUp } from '../../client/box/boxStatus.ts';
import { text } from './messages.ts';

export type PreviewRetry = 'wake' | 'status' | 'stream';

export type ScreenPreviewState =
  | { kind: 'on-device' }
  | { kind: 'unreachable'; retry: PreviewRetry }
  | { kind: 'starting'; progressPercent: number | null }
  | { kind: 'asleep' }
  | { kind: 'live' };

export interface PreviewInput {
  hostPhase: BoxHostPhase;
  view: Pick<BoxStatusInput, 'phase' | 'pullPercent' | 'isStatusUnavailable' | 'isStatusKnown'>;
  vncUrl: string | null;
  sleepStage: 'wake-failed' | 'waking' | 'asleep' | null;
  isCrashed: boolean;
  isPainted: boolean;
  isStreamWaitOver: boolean;
}

export function previewStateOf(input: PreviewInput): ScreenPreviewState {
  const { hostPhase, view, sleepStage } = input;
  const starting = {
    kind: 'starting',
    progressPercent: view.phase === 'pulling' ? view.pullPercent : null,
  } as const;
  if (view.phase === 'local') return { kind: 'on-device' };
  if (sleepStage === 'wake-failed') return { kind: 'unreachable', retry: 'wake' };
  if (sleepStage === 'waking') return starting;
  if (sleepStage === 'asleep' || hostPhase === 'asleep' || hostPhase === 'away') return { kind: 'asleep' };
  if (input.vncUrl === null) {
    if (view.isStatusUnavailable) return { kind: 'unreachable', retry: 'status' };
    const isStarting = view.phase === 'starting' || view.phase === 'pulling' || isComingUp(hostPhase);
    return isStarting || !view.isStatusKnown ? starting : { kind: 'asleep' };
  }
  if (input.isCrashed) return { kind: 'unreachable', retry: 'stream' };
  if (input.isPainted || !input.isStreamWaitOver) return { kind: 'live' };
  return view.isStatusUnavailable
    ? { kind: 'unreachable', retry: 'status' }
    : { kind: 'starting', progressPercent: null };
}

export interface PreviewText {
  title: MessageId;
  isTitleShimmer: boolean;
  second: { kind: 'action'; label: MessageId } | { kind: 'progress'; percent: number } | null;
}

export function previewLinesOf(state: Exclude<ScreenPreviewState, { kind: 'live' }>): PreviewText {
  switch (state.kind) {
    case 'starting':
      return state.progressPercent === null
        ? { title: text.waking, isTitleShimmer: true, second: null }
        : {
            title: text.settingUp,
            isTitleShimmer: true,
            second: { kind: 'progress', percent: state.progressPercent },
          };
    case 'asleep':
      return { title: text.asleep, isTitleShimmer: false, second: null };
    case 'unreachable':
      return {
        title: text.unreachable,
        isTitleShimmer: false,
        second: { kind: 'action', label: text.retry },
      };
    case 'on-device':
      return { title: text.onDevice, isTitleShimmer: false, second: null };
  }
}
