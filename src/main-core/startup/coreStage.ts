import type { Life } from '../../desktop-runtime/contract/life.ts';
import type { RemainderResult } from './remainderDue.ts';
import type { StartupGateResult } from './startupGates.ts';
import type { StartupTimeline } from './startupTimeline.ts';

export interface CoreStageParts {
  life: Pick<Life, 'whenReady'>;
  isQuitting(): boolean;
  timeline: Pick<StartupTimeline, 'markPhase'>;
  runGates(): Promise<StartupGateResult>;
  /** Opens the main window. From then on the second stage may take over when the window allows it. */
  openMainWindow(): Promise<RemainderResult>;
}

/** The part of the first stage that has to wait. A start that ends on the way never gets to the second. */
export async function startCoreStage(parts: CoreStageParts): Promise<RemainderResult> {
  const { life, isQuitting, timeline, runGates, openMainWindow } = parts;
  timeline.markPhase('app_ready_wait');
  await life.whenReady();
  timeline.markPhase('move_check');
  const isOver = isQuitting() || (await runGates()) === 'stop-bootstrap' || isQuitting();
  if (isOver) return new Promise(() => {});
  timeline.markPhase('main_handoff');
  return openMainWindow();
}

/** The runtime announces a quit only once, so later callers have to ask. */
export function watchForQuit(life: Pick<Life, 'onQuitBegan'>): () => boolean {
  let isQuitting = false;
  life.onQuitBegan(() => (isQuitting = true));
  return () => isQuitting;
}
