import { ignoreDevToolsError } from '../browser/devtools.ts';
import type { PageHandle } from '../pages/pageHandle.ts';

/** Has the browser show its file dialog, for an input that only the bridge's world knows. */
export async function pickByFileInput(
  page: PageHandle,
  fileTypes: readonly string[],
): Promise<string | null> {
  const accept = fileTypes.map((ending) => `.${ending}`).join(',');
  // An input that nothing holds is collected while its dialog is open.
  const expression = `new Promise((resolve) => {
    const input = (globalThis.tambFileInput = document.createElement('input'));
    input.type = 'file';
    input.accept = ${JSON.stringify(accept)};
    input.onchange = input.oncancel = () => resolve(input.files[0]);
    input.click();
  })`;
  try {
    const contextId = await page.scripts.bridge.whenFilled();
    const session = page.target?.session;
    if (!session) return null;
    const { result } = await session.send('Runtime.evaluate', {
      expression,
      contextId,
      awaitPromise: true,
      userGesture: true,
    });
    if (!result.objectId) return null;
    const { path } = await session.send('DOM.getFileInfo', { objectId: result.objectId });
    session.tell('Runtime.releaseObject', { objectId: result.objectId });
    return path || null;
  } catch (error) {
    // The dialog closes with its page.
    ignoreDevToolsError(error);
    return null;
  }
}
