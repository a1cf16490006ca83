type State =
  | { kind: 'running' }
  | { kind: 'quitting'; installsUpdate: boolean; relaunchRequested: boolean }
  | { kind: 'settled' };

/** A start of the app while it quits finds nobody to serve it, so the app starts once more when it has quit. */
export interface QuitState {
  isQuitting(): boolean;
  noteQuitStarted(options: { installsUpdate: boolean }): void;
  noteSecondInstance(): void;
  settleQuit(): void;
}

export function createQuitState(relaunch: () => void): QuitState {
  let state: State = { kind: 'running' };
  return {
    isQuitting: () => state.kind !== 'running',
    noteQuitStarted({ installsUpdate }) {
      if (state.kind === 'running') state = { kind: 'quitting', installsUpdate, relaunchRequested: false };
      else if (state.kind === 'quitting' && installsUpdate) state = { ...state, installsUpdate };
    },
    noteSecondInstance() {
      if (state.kind === 'quitting') state = { ...state, relaunchRequested: true };
    },
    settleQuit() {
      const before = state;
      state = { kind: 'settled' };
      // The installer starts the new version by itself.
      if (before.kind === 'quitting' && before.relaunchRequested && !before.installsUpdate) relaunch();
    },
  };
}
