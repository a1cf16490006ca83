import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import type { UnsavedDocument } from './documentText.ts';
import type { DocumentTexts } from './documentTexts.ts';

/** Copies text that no document takes any more. If the clipboard refuses it, it stays on this computer. */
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
