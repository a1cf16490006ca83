import { createCell } from '../../../foundation/resources/cell.ts';
import type { FileTarget } from '../shellActions.ts';

/** The file that the window shows over whatever else is open. */
export function createOpenedFile() {
  const opened = createCell<FileTarget | null>(null, { name: 'opened-file' });
  const close = () => opened.set(null);
  return { snapshots: opened, open: (file: FileTarget) => opened.set({ ...file }), close, reset: close };
}
