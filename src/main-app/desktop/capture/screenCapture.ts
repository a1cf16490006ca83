import type { PickOffer, PickResult } from '../../../contracts/bridges/captureOverlay.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { type CapturePicker, createCapturePicker } from './capturePicker.ts';
import {
  type CaptureFailure,
  captureFailed,
  type CaptureRequest,
  type CaptureResult,
} from './captureResult.ts';
import { createNativeSource } from './nativeSource.ts';
import { createOwnWindowSource } from './ownWindowCapture.ts';

export type CaptureOutcome =
  | { kind: 'disabled' | 'cancelled' | 'not-mounted' }
  | { kind: 'attached'; filename: string }
  | CaptureFailure;

/** What there is to capture, from the moment at which the user asks. */
export interface CaptureSource {
  begin(): Promise<CaptureFailure | CaptureSubject>;
}

export interface CaptureSubject extends Pick<PickOffer, 'targets' | 'pictureUrl'> {
  kind: 'ready';
  /** The part of the screen from which the user picks. */
  bounds: Rect;
  take(request: CaptureRequest): Promise<CaptureResult>;
}

export interface ScreenCaptureService {
  /** From the user's wish to a file in the panel. Never fails, but says how it went. */
  capture(): Promise<CaptureOutcome>;
  /** Called once no Bot is mounted, as after a change of account: the picture mustn't reach the next account. */
  cancel(): void;
}

export interface ScreenCaptureDeps {
  core: Pick<HostCore, 'crashReports' | 'runtime' | 'theme' | 'language' | 'mainWindows' | 'clock'>;
  isEnabled(): boolean;
  /** False when no Bot is mounted. */
  attach(filename: string, bytes: Uint8Array): Promise<boolean>;
  picker?: CapturePicker;
  source?: CaptureSource;
}

export function createScreenCaptureService(deps: ScreenCaptureDeps): ScreenCaptureService {
  const { core, isEnabled, attach } = deps;
  const { picker = createCapturePicker(core) } = deps;
  const { source = sourceFor(core) } = deps;
  let running: Promise<CaptureOutcome> | null = null;
  let picking = new AbortController();

  const run = async (): Promise<CaptureOutcome> => {
    if (!isEnabled()) return { kind: 'disabled' };
    picking = new AbortController();
    const { signal } = picking;
    const subject = await source.begin();
    if (subject.kind === 'failed') return subject;
    const picked = signal.aborted ? null : await picker.open(subject, signal);
    if (!picked || picked.kind === 'cancelled') return { kind: 'cancelled' };
    const result = await subject.take(requestOf(picked));
    if (signal.aborted) return { kind: 'cancelled' };
    if (result.kind === 'failed') return result;
    // It may have been switched off while the user picked.
    if (!isEnabled()) return { kind: 'disabled' };
    const { filename, bytes } = result.image;
    return (await attach(filename, bytes)) ? { kind: 'attached', filename } : { kind: 'not-mounted' };
  };
  const runAndReport = async () => {
    const outcome = await run().catch((error: unknown) =>
      captureFailed('capture_failed', errorLogTag(error)),
    );
    if (outcome.kind === 'failed') reportDesktopEdgeFailureClass('desktop-capture', 'run', outcome.reason);
    return outcome;
  };
  return {
    // Two pickers would cover each other.
    capture: () => (running ??= runAndReport().finally(() => (running = null))),
    cancel: () => picking.abort(),
  };
}

const sourceFor = (core: ScreenCaptureDeps['core']): CaptureSource =>
  core.runtime.facts.platform === 'darwin'
    ? createNativeSource(core)
    : createOwnWindowSource({
        getMainWindow: core.mainWindows.current,
        appName: core.runtime.facts.appName,
        now: core.clock.now,
      });

const requestOf = (picked: Exclude<PickResult, { kind: 'cancelled' }>): CaptureRequest =>
  picked.kind === 'window' ? { kind: 'window', windowId: picked.id } : picked;
