import { unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';

/**
 * An app in an unpacked folder makes the desktop an entry for each scheme. Once the app is installed properly, these
 * would go on taking its links, and lead to a program that may be gone.
 */
export async function removeSchemeEntries(
  applications: string,
  schemes: readonly string[],
  run: (program: string, args: readonly string[]) => Promise<unknown>,
): Promise<void> {
  for (const scheme of schemes)
    try {
      await unlink(join(applications, `orvo-bot-${scheme}.desktop`));
      // The user's list of defaults still names what has just gone.
      await run('xdg-mime', ['default', 'orvo-bot.desktop', `x-scheme-handler/${scheme}`]);
    } catch (error) {
      if (!isMissingPathError(error))
        reportDesktopEdgeFailure('appimage-integration', 'installer-cleanup', error);
    }
}
