import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import type { DocumentSaves, UnsavedDocument } from './documentSaves.ts';

/** Hands the user what no document takes any more. It stays on this computer if the clipboard refuses it. */
export async function copyUnsavedText(
  saves: Pick<DocumentSaves, 'forget'>,
  { locator, source }: UnsavedDocument,
): Promise<boolean> {
  try {
    await writeClipboard(source);
  } catch {
    return false;
  }
  saves.forget(locator);
  return true;
}
