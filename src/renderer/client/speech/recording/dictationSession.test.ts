import { expect, test, vi } from 'vitest';
import type { HostEvents } from '../../../../contracts/host/mainEdgeEvents.ts';
import { createDictationStarter } from './dictationSession.ts';

function openHost() {
  const started = Promise.withResolvers<{ sessionId: string }>();
  const state = { emit: (_event: HostEvents['dictation-text']): void => {}, isHeard: false };
  const desktop = {
    subscribe(listeners: { 'dictation-text'?: (event: HostEvents['dictation-text']) => void }) {
      state.emit = (event) => listeners['dictation-text']?.(event);
      state.isHeard = true;
      return () => void (state.isHeard = false);
    },
    startDictation: () => started.promise,
    pushDictationAudio: vi.fn(async () => {}),
    stopDictation: vi.fn(async () => {
      state.emit({ sessionId: 'dictation-2', text: 'late' });
      return { text: 'whole' };
    }),
    cancelDictation: vi.fn(async () => {}),
  };
  const start = createDictationStarter({ desktop: desktop as never, onDictationCancelFailure() {} });
  return { desktop, started, state, start };
}

test('text that overtakes the start is heard, and that of another window isn’t', async () => {
  const { started, state, start } = openHost();
  const [onText, onEnded] = [vi.fn(), vi.fn()];
  const starting = start({ onText, onEnded });
  state.emit({ sessionId: 'dictation-2', text: 'early' });
  state.emit({ sessionId: 'dictation-1', isEnded: true });
  started.resolve({ sessionId: 'dictation-2' });
  const session = await starting;
  state.emit({ sessionId: 'dictation-1', text: 'elsewhere' });
  state.emit({ sessionId: 'dictation-2', isEnded: true });
  expect([onText.mock.calls, onEnded.mock.calls]).toEqual([[['early']], [[]]]);
  expect([await session.stop(), state.isHeard]).toEqual(['whole', false]);
  expect(onText).toHaveBeenLastCalledWith('late');
});

test('a dictation whose sound was lost on the way says what went wrong first', async () => {
  const { desktop, started, start } = openHost();
  started.resolve({ sessionId: 'dictation-1' });
  const session = await start({ onText() {}, onEnded() {} });
  desktop.pushDictationAudio.mockRejectedValueOnce(new Error('The line is gone.'));
  session.push(new Int16Array(4));
  await vi.waitFor(() => expect(desktop.pushDictationAudio).toHaveBeenCalled());
  desktop.stopDictation.mockRejectedValueOnce(new Error('Nobody is there.'));
  await expect(session.stop()).rejects.toThrow('The line is gone.');
});

test('nobody listens on after a start that failed', async () => {
  const { started, state, start } = openHost();
  started.reject(new Error('Sign in first.'));
  await expect(start({ onText() {}, onEnded() {} })).rejects.toThrow('Sign in first.');
  expect(state.isHeard).toBe(false);
});
