type State =
  | { kind: 'running' }
  | { kind: 'quitting'; installsUpdate: boolean; nextStart: readonly string[] | null }
  | { kind: 'settled' };

/** If the app is started while it quits, nobody can serve that start. So it is repeated once the app has quit. */
export interface QuitState {
  isQuitting(): boolean;
  noteQuitStarted(options: { installsUpdate: boolean }): void;
  noteSecondInstance(argv: readonly string[]): void;
  settleQuit(): void;
}

export function createQuitState(relaunch: (argv: readonly string[]) => void): QuitState {
  let state: State = { kind: 'running' };
  return {
    isQuitting: () => state.kind !== 'running',
    noteQuitStarted({ installsUpdate }) {
      if (state.kind === 'running') state = { kind: 'quitting', installsUpdate, nextStart: null };
      else if (state.kind === 'quitting' && installsUpdate) state = { ...state, installsUpdate };
    },
    noteSecondInstance(argv) {
      if (state.kind === 'quitting') state = { ...state, nextStart: argv };
    },
    settleQuit() {
      const before = state;
      state = { kind: 'settled' };
      // The installer starts the new version by itself.
      if (before.kind === 'quitting' && before.nextStart && !before.installsUpdate)
        relaunch(before.nextStart);
    },
  };
}
