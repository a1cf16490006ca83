import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { callMacHelper } from '../../../foundation/mac-helper/callMacHelper.ts';
import { readReply } from '../../../foundation/mac-helper/helperErrors.ts';
import { flag } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { checkAdminGroup } from './adminGroup.ts';
import { type HelperAccess, openPrivacySettings, requireHelper } from './helperAccess.ts';

const STATUS_LIMIT_MS = 5000;
const grantsReply = rpcObject({ accessibility: flag, screenRecording: flag });

/** Whether macOS lets the helper see and drive other apps. */
export function computerUsePermissionHandlers(
  access: HelperAccess,
  {
    isEnabled,
    checkAccount = checkAdminGroup,
  }: { isEnabled(): boolean; checkAccount?: typeof checkAdminGroup },
) {
  const { installDir, call = callMacHelper } = access;
  const requireComputerUse = () =>
    requireHelper(
      { ...access, isHelperPresent: () => access.isHelperPresent() && isEnabled() },
      "Using apps isn't available on this computer.",
    );
  const readGrants = async () =>
    readReply(grantsReply, await call('computer-use/permissions', {}, STATUS_LIMIT_MS, { installDir }));
  const readMacAccount = lazy(async () => {
    const answer = await checkAccount();
    if ('account' in answer) return answer.account;
    reportDesktopEdgeFailureClass('computer-use', 'admin-group-check', answer.failure);
    return 'unknown';
  });

  return {
    async readComputerUsePermissions() {
      requireComputerUse();
      const grants = await readGrants();
      const isReady = grants.accessibility && grants.screenRecording;
      return { ...grants, macAccount: isReady ? 'unknown' : await readMacAccount() };
    },
    async openComputerUsePermissionSettings() {
      requireComputerUse();
      const grants = await readGrants().catch(() => undefined);
      await openPrivacySettings(
        access,
        grants?.accessibility && !grants.screenRecording ? 'ScreenCapture' : 'Accessibility',
      );
    },
  } satisfies Partial<MainEdgeHandlers>;
}
