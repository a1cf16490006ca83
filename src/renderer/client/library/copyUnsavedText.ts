import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import type { UnsavedDocument } from './documentText.ts';
import type { DocumentTexts } from './documentTexts.ts';

/** Hands the user what no document takes any more. It stays on this computer if the clipboard refuses it. */
export async function copyUnsavedText(
  texts: Pick<DocumentTexts, 'textOf'>,
  { locator, source }: UnsavedDocument,
): Promise<boolean> {
  try {
    await writeClipboard(source);
  } catch {
    return false;
  }
  texts.textOf(locator).forget();
  return true;
}
