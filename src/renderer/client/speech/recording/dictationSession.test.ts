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

test('dictated text that arrives before its start is kept, and another window’s is ignored', async () => {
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

test('a dictation that lost sound on the way reports the first error', async () => {
  const { desktop, started, start } = openHost();
  started.resolve({ sessionId: 'dictation-1' });
  const session = await start({ onText() {}, onEnded() {} });
  desktop.pushDictationAudio.mockRejectedValueOnce(new Error('The line is gone.'));
  session.push(new Int16Array(4));
  await vi.waitFor(() => expect(desktop.pushDictationAudio).toHaveBeenCalled());
  desktop.stopDictation.mockRejectedValueOnce(new Error('Nobody is there.'));
  await expect(session.stop()).rejects.toThrow('The line is gone.');
});

test('a dictation that failed to start stops listening for text', async () => {
  const { started, state, start } = openHost();
  started.reject(new Error('Sign in first.'));
  await expect(start({ onText() {}, onEnded() {} })).rejects.toThrow('Sign in first.');
  expect(state.isHeard).toBe(false);
});
