import { initBashState } from './bash.ts';
import type { ShellOptions } from './captureState.ts';
import { LazyTerminalExecutor } from './lazyExecutor.ts';
import { plainShell } from './plainShell.ts';
import { initPowerShellState, powerShellDialect } from './powershell/powerShell.ts';
import { shellEnvironment, StatefulTerminal } from './statefulTerminal.ts';
import type { TerminalExecutor } from './terminal.ts';
import { detectUserShell, getPowerShellExecutable, shellKindOf } from './userShell.ts';
import { initZshLightState, initZshState } from './zsh.ts';

const SHELLS = {
  initBashState,
  initPowerShellState,
  initZshState,
  initZshLightState,
  getPowerShellExecutable,
};

export function createTerminalExecutor(
  { env, userTerminalHint = detectUserShell() }: ShellOptions = {},
  overrides: Partial<typeof SHELLS> = {},
): TerminalExecutor {
  const shells = { ...SHELLS, ...overrides };
  const options = { env, userTerminalHint };
  switch (shellKindOf(userTerminalHint)) {
    case 'bash':
      return new LazyTerminalExecutor(() => shells.initBashState(options));
    case 'zsh':
      return new LazyTerminalExecutor(() => shells.initZshState(options));
    case 'zsh-light':
      return new LazyTerminalExecutor(() => shells.initZshLightState(options));
    case 'powershell':
      return new LazyTerminalExecutor(() => shells.initPowerShellState());
    case 'other': {
      const dialect =
        process.platform === 'win32' ? powerShellDialect(shells.getPowerShellExecutable()) : plainShell;
      return new StatefulTerminal(dialect, { cwd: process.cwd(), state: '' }, shellEnvironment(env));
    }
  }
}
