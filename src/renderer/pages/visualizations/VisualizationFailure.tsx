import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text as framesText } from '../frames/messages.ts';
import { text } from './messages.ts';
import type { VisualizationShown } from './useVisualization.ts';
import { VisualizationFallback } from './VisualizationFallback.tsx';

type Failed = Extract<VisualizationShown, { kind: 'failed' }>;

const FAILURES = {
  unavailable: text.unavailable,
  ended: text.ended,
  'start-timeout': text.tookTooLong,
  'script-error': text.failed,
  'no-3d': framesText.no3d,
} as const satisfies Record<Failed['reason'], unknown>;

/** Stands in place of a drawing, and offers another try where that can help. */
export function VisualizationFailure({ failed, onRetry }: { failed: Failed; onRetry(): void }) {
  const say = useTranslate();
  return (
    <VisualizationFallback
      text={say(FAILURES[failed.reason])}
      detail={failed.reason === 'script-error' ? failed.detail : undefined}
      onRetry={failed.reason === 'no-3d' ? undefined : onRetry}
    />
  );
}
