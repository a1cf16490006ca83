import type { Life } from '../../desktop-runtime/contract/life.ts';
import type { RemainderResult } from './remainderDue.ts';
import type { StartupGateResult } from './startupGates.ts';
import type { StartupTimeline } from './startupTimeline.ts';

export interface CoreStageParts {
  life: Pick<Life, 'whenReady' | 'onQuitBegan'>;
  timeline: Pick<StartupTimeline, 'markPhase'>;
  runGates(): Promise<StartupGateResult>;
  /** Opens the main window. From then on the second stage may take over when the window allows it. */
  openMainWindow(): Promise<RemainderResult>;
}

/** What of the first stage has to wait. A start that ends on the way never gets to the second. */
export async function startCoreStage(parts: CoreStageParts): Promise<RemainderResult> {
  const { life, timeline, runGates, openMainWindow } = parts;
  let isQuitting = false;
  life.onQuitBegan(() => (isQuitting = true));

  timeline.markPhase('app_ready_wait');
  await life.whenReady();
  timeline.markPhase('move_check');
  if (isQuitting || (await runGates()) === 'stop-bootstrap' || isQuitting) return new Promise(() => {});
  timeline.markPhase('main_handoff');
  return openMainWindow();
}
