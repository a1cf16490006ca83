import type { UpdateState } from '../../contracts/host/updateStatus.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import type { PaletteCommand } from '../client/paletteCommand.ts';
import { text } from './messages.ts';

interface CommandDeps {
  say: Texts['say'];
  /** Absent until the status has been read. */
  state: UpdateState | undefined;
  /** The Bots' computer installs an update of its own, which the restart must wait for. */
  isComputerApplying: boolean;
  check(): void;
  openUpdatesSettings(): void;
  openRestartConfirm(version: string): void;
}

const KEYWORDS = ['update', 'upgrade', 'version', 'restart', 'install', 'release'];

export function updatePaletteCommand(deps: CommandDeps): PaletteCommand | null {
  const { say, state, isComputerApplying, openUpdatesSettings } = deps;
  const command = (
    label: string,
    icon: PaletteCommand['icon'],
    run = openUpdatesSettings,
  ): PaletteCommand => ({
    id: 'update:app',
    keywords: KEYWORDS,
    detail: say(text.updates),
    label,
    icon,
    keepsStage: true,
    run,
  });
  switch (state?.type) {
    case 'disabled':
    case 'move-required':
      return null;
    case 'checking':
      return command(say(text.checking), 'refresh');
    case 'available':
    case 'downloading':
      return command(say(text.downloading, { 0: state.version }), 'cloud-download');
    case 'staging':
      return command(say(text.preparing, { 0: state.version }), 'cloud-download');
    case 'ready':
      return isComputerApplying
        ? command(say(text.restartAfterComputer), 'refresh')
        : command(say(text.restartToUpdate), 'refresh', () => deps.openRestartConfirm(state.version));
    default:
      return command(say(text.checkForUpdates), 'refresh', () => {
        deps.check();
        openUpdatesSettings();
      });
  }
}
