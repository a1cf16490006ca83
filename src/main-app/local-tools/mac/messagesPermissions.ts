import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { callMacHelper } from '../../../foundation/mac-helper/callMacHelper.ts';
import { MacMessagesHelperClient } from '../../../foundation/mac-helper/messagesClient.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { type HelperAccess, requireHelper } from './helperAccess.ts';

const ICON_LIMIT_MS = 5000;

export const messagesHelperOf = ({ installDir, call }: HelperAccess) =>
  new MacMessagesHelperClient({
    installDir,
    call,
    onHelperFailure: (verb, reason) => reportDesktopEdgeFailureClass('messages-helper', verb, reason),
  });

/** What macOS lets the helper do with the Messages app. */
export function messagesPermissionHandlers(access: HelperAccess) {
  const { installDir, call = callMacHelper } = access;
  const helper = messagesHelperOf(access);
  let icon: string | null = null;

  return {
    async checkMessagesPermissions({ prompt }) {
      requireHelper(access, 'This build has no Mac helper to read or ask for the Messages permissions.');
      const state = await helper.checkPermissions(prompt);
      // For full disk access macOS has no prompt.
      if (prompt && prompt !== 'fullDiskAccess' && state[prompt] !== 'granted' && !state.prompted) {
        reportDesktopEdgeFailureClass('messages-helper', 'messages-grant-prompt', 'prompt-unavailable');
        throw new EdgeCallFailure({
          code: 'messages/prompt-unavailable',
          detail: 'The macOS Automation consent prompt did not run.',
        });
      }
      const { fullDiskAccess, automation, contacts } = state;
      return { fullDiskAccess, automation, contacts };
    },
    async getMessagesAppIcon() {
      if (icon !== null || !access.isHelperPresent()) return icon;
      // The pages have a glyph of their own to fall back on.
      const reply = await call('messages-app-icon', {}, ICON_LIMIT_MS, { installDir }).catch(() => undefined);
      if (typeof reply?.pngBase64 === 'string') icon = `data:image/png;base64,${reply.pngBase64}`;
      return icon;
    },
  } satisfies Partial<MainEdgeHandlers>;
}
