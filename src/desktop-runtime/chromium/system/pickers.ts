import { basename } from 'node:path';
import { realClock } from '../../../foundation/clock.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { Life } from '../../contract/life.ts';
import type { System } from '../../contract/system.ts';
import type { AppWindow } from '../../contract/windows.ts';
import type { ChooserRequest, FileChooser } from '../desktop-services/fileChooser.ts';
import type { OpenWindows } from '../windows/windows.ts';
import { pickByFileInput } from './pickByFileInput.ts';
import type { Ask } from './question.ts';
import { askForFolder, askForTarget } from './typedPaths.ts';

export interface PickerParts {
  windows: OpenWindows;
  fileChooser: FileChooser;
  ask: Ask;
  folder: Life['folder'];
}

const untilDialogHasFocus = createPollingPolicy({
  name: 'tamb-dialog-focus',
  intervalMs: 300,
  leading: false,
});

/** As long as a desktop may take to show its dialog. */
const DIALOG_COMES_WITHIN_MS = 3000;

export function createPickers(parts: PickerParts): Pick<System, 'pickFile' | 'pickTarget'> {
  const { windows, fileChooser, ask } = parts;
  /** The browser drops a second file dialog without a word. */
  const fileDialogs = createTaskQueue();
  /** The last target that was asked for, until it is chosen. */
  let asked: { name: string; at: number } | null = null;

  const numberOf = (window: AppWindow | undefined) => window?.systemNumber() ?? null;
  const choose = async (over: AppWindow | undefined, request: ChooserRequest) => {
    // GNOME may leave the focus on the window beneath the dialog, and passes it on once that window asks for it.
    const focusing = untilDialogHasFocus.start(async () => {
      if (over?.state.isFocused) over.focus();
      else focusing.dispose();
    });
    try {
      return await fileChooser(request);
    } finally {
      focusing.dispose();
    }
  };

  return {
    pickFile({ over, title = 'Choose a folder', fileTypes = [], picks = 'file' }) {
      // For a folder, a file input would read all that is in it, and ask about an upload.
      if (picks === 'folder')
        return choose(over, { kind: 'folder', title, over: numberOf(over) }).catch(() =>
          askForFolder(ask, { title, ...(over && { over }) }, parts.folder('home')),
        );
      return fileDialogs.run(async () => {
        const window = over ?? windows.all().find(({ state }) => state.isShown);
        if (!window) throw new Error('a file can be picked only while a window of the app is shown');
        const handle = windows.handleOf(window.page);
        return handle ? pickByFileInput(handle.page, fileTypes) : null;
      });
    },
    async pickTarget({ over, title = 'Save', suggestedName }) {
      const [folder, name] = [parts.folder('downloads'), basename(suggestedName)];
      const at = realClock.monotonicNow();
      // A user who presses again before the dialog is there means that dialog.
      if (asked?.name === name && at - asked.at < DIALOG_COMES_WITHIN_MS) return null;
      const own = (asked = { name, at });
      try {
        return await choose(over, { kind: 'target', title, over: numberOf(over), folder, name }).catch(() =>
          askForTarget(ask, { title, ...(over && { over }) }, folder, name),
        );
      } finally {
        if (asked === own) asked = null;
      }
    },
  };
}
