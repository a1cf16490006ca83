import type { Clock } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import {
  type LoudnessRecorder,
  type LoudnessRecording,
  recordLoudness,
} from '../../../platform/audio/loudness.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { ModuleLifecycle } from '../../clientModule.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import type { DictationRecorder, RecorderState } from './dictationRecorder.ts';
import { createDictationStarter } from './dictationSession.ts';
import type { Dictation, DictationSnapshot, DictationTake, DictationTarget } from './dictationTypes.ts';
import { createHeardWords, type HeardWords } from './heardWords.ts';

const IDLE: DictationSnapshot = {
  phase: 'idle',
  take: null,
  startedAtMs: null,
  stream: null,
  fault: null,
};

/** As long as it takes to read why, and to do something about it. */
const FAULT_SHOWN_MS = 15_000;

/** Time for the next chat's composer to take the place of the last one's. */
const UNSEEN_MS = 500;

/** The one dictation of a window. The recorder is loaded with the first take. */
export function createDictation(deps: {
  desktop: DesktopClient;
  registry: SliceRegistry;
  clock: Clock;
  floor: VoiceFloor;
  readInputDeviceId(): string | null;
  /** What is spoken, if the user has said so. */
  readLanguage?(): string | undefined;
}): Dictation & Required<Pick<ModuleLifecycle, 'restore' | 'connect' | 'reset' | 'dispose'>> {
  const { clock, floor } = deps;
  const snapshots = createCell(IDLE, { name: 'dictation' });
  const faultShown = createDelayPolicy({ name: 'dictation-fault', delayMs: FAULT_SHOWN_MS, clock });
  const unseen = createDelayPolicy({ name: 'dictation-unseen', delayMs: UNSEEN_MS, clock });
  let controls = 0;
  let recorder: Promise<DictationRecorder> | null = null;
  let target: DictationTarget | null = null;
  let leaveFloor: (() => void) | null = null;
  let loudness: LoudnessRecorder | null = null;
  /** The last memo, until its text is sent or changed. */
  let memo: { slotKey: string; text: string; waveform: LoudnessRecording } | null = null;
  let takes = 0;
  /** The words of the current take. */
  let heard = '';
  const stored = createHeardWords(deps);
  /** The words of a take that an earlier run couldn't finish. */
  let left: HeardWords | null = null;
  let isConnected = false;
  const recover = () => {
    if (!left || !target || !isConnected) return;
    const { slotKey, text, timesWritten = 0 } = left;
    if (target.countIn(slotKey, text) <= timesWritten) target.deliver(slotKey, text);
    left = null;
    stored.forget();
  };

  const change = (next: Partial<DictationSnapshot>) => snapshots.set({ ...snapshots.get(), ...next });
  const changeTake = (takeId: string, next: Partial<DictationTake>) => {
    const { take } = snapshots.get();
    if (take?.takeId === takeId) change({ take: { ...take, ...next } });
  };
  const slotKeyInUse = () => snapshots.get().take?.sourceSlotKey ?? '';
  const noteHeard = () => {
    const [slotKey, words] = [slotKeyInUse(), heard.trim()];
    if (slotKey && words)
      stored.note({ slotKey, text: words, timesWritten: target?.countIn(slotKey, words) ?? 0 });
  };

  const onState = (state: RecorderState) => {
    const { take } = snapshots.get();
    if (state.phase === 'recording') {
      const { startedAtMs, stream } = state;
      if (loudness) loudness.follow(stream);
      else if (take?.intent === 'voice-memo') loudness = recordLoudness(stream, clock);
      return change({ phase: 'recording', startedAtMs, stream });
    }
    if (state.phase !== 'idle') {
      loudness?.stop();
      return change({ phase: state.phase, stream: null });
    }
    loudness?.stop();
    loudness = null;
    target?.end(slotKeyInUse());
    stored.forget();
    leaveFloor?.();
    leaveFloor = null;
    const { fault } = state;
    const isDelivered = take?.status === 'delivered';
    if (fault)
      faultShown.arm(() => {
        if (snapshots.get().take?.takeId === take?.takeId) change({ fault: null });
      });
    change({
      ...IDLE,
      fault,
      take: take && {
        ...take,
        ...(!isDelivered && { status: 'cancelled' }),
        // Words may be missing, so the user looks at what has been heard before it goes out.
        pendingSend: take.pendingSend && isDelivered && !fault,
      },
    });
  };
  const loadRecorder = () =>
    (recorder ??= import('./dictationRecorder.ts').then(({ createDictationRecorder }) =>
      createDictationRecorder({
        clock,
        openStream: createDictationStarter({
          desktop: deps.desktop,
          onDictationCancelFailure: (error) =>
            captureError(error, { area: 'dictation-cancel', level: 'warning' }),
        }),
        getInputDeviceId: deps.readInputDeviceId,
        ...(deps.readLanguage && { getLanguage: deps.readLanguage }),
        onState,
        onPartialText(text) {
          heard = text;
          noteHeard();
          if (snapshots.get().take?.intent === 'dictation') target?.show(slotKeyInUse(), text);
        },
        onFinalText(text) {
          const { take } = snapshots.get();
          if (!take) return;
          if (loudness) memo = { slotKey: slotKeyInUse(), text, waveform: loudness.stop() };
          changeTake(take.takeId, { status: 'settling' });
          target?.deliver(slotKeyInUse(), text);
        },
      }),
    ));
  const withRecorder = (run: (loaded: DictationRecorder) => void) => {
    loadRecorder().then(run, (error: unknown) => {
      recorder = null;
      captureError(error, { area: 'dictation' });
      onState({ phase: 'idle', fault: 'failed' });
    });
  };
  const isBusy = () => snapshots.get().phase !== 'idle';
  const stop: Dictation['stop'] = (how) => {
    const { take } = snapshots.get();
    if (!isBusy() || !take) return;
    if (how?.thenSend) changeTake(take.takeId, { pendingSend: true });
    withRecorder((loaded) => loaded.stop());
  };
  const keepWords = () => {
    const { take } = snapshots.get();
    memo = null;
    if (!isBusy() || !take) return;
    changeTake(take.takeId, { status: 'settling', pendingSend: false });
    if (heard.trim() !== '') target?.deliver(slotKeyInUse(), heard.trim());
    heard = '';
    withRecorder((loaded) => loaded.cancel());
  };

  return {
    snapshots,
    start(slotKey, intent = 'dictation') {
      if (isBusy()) return;
      leaveFloor = floor.take('dictation', stop);
      if (!leaveFloor) return;
      memo = null;
      heard = '';
      const take: DictationTake = {
        takeId: `take-${++takes}`,
        status: 'recording',
        pendingSend: false,
        sourceSlotKey: slotKey,
        intent,
      };
      snapshots.set({ ...IDLE, phase: 'activating', take });
      if (intent === 'dictation') target?.begin(slotKey);
      withRecorder((loaded) => loaded.start());
    },
    stop,
    keepWords,
    commitAtOnce: stored.commitAtOnce,
    moveTake(fromSlotKey, toSlotKey) {
      const { take } = snapshots.get();
      if (!isBusy() || take?.sourceSlotKey !== fromSlotKey) return;
      target?.end(fromSlotKey);
      changeTake(take.takeId, { sourceSlotKey: toSlotKey });
      noteHeard();
      if (take.intent === 'dictation' && heard !== '') target?.show(toSlotKey, heard);
    },
    noteControls() {
      controls++;
      return () => {
        controls--;
        if (controls === 0 && isBusy())
          unseen.arm(() => {
            if (controls === 0) stop();
          });
      };
    },
    markDelivered: (takeId) => changeTake(takeId, { status: 'delivered' }),
    clearPendingSend: (takeId) => changeTake(takeId, { pendingSend: false }),
    writeTo(next) {
      target = next;
      recover();
      return () => {
        if (target === next) target = null;
      };
    },
    takeMemo(slotKey, prompt) {
      const isSame = memo?.slotKey === slotKey && memo.text === prompt.trim();
      const waveform = isSame && memo ? memo.waveform : null;
      if (memo?.slotKey === slotKey) memo = null;
      return waveform;
    },
    async restore(accountSlot) {
      // A pop-out may open while the main window listens.
      if (deps.desktop.popoutAgentId === null) left = await stored.restore(accountSlot);
    },
    connect() {
      isConnected = true;
      recover();
    },
    reset() {
      keepWords();
      isConnected = false;
      left = null;
      stored.reset();
    },
    dispose() {
      keepWords();
      stored.dispose();
    },
  };
}
