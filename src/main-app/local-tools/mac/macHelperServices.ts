import { DESKTOP_SIDECAR_LAUNCH_EVENT } from '../../../contracts/host/telemetry/events/desktop.ts';
import { boundedTelemetryToken, brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import { ownSurroundings } from '../../../foundation/mac-helper/callMacHelper.ts';
import { getSidecarInstallDir, locateMacHelper } from '../../../foundation/mac-helper/locate.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import type { HostArea } from '../../hostArea.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { computerUsePermissionHandlers } from './computerUsePermissions.ts';
import { deviceToolPermissionHandlers } from './deviceToolPermissions.ts';
import type { HelperAccess } from './helperAccess.ts';
import { messagesPermissionHandlers } from './messagesPermissions.ts';

/** What the pages ask of the macOS helper. Without one, everything is unavailable. */
export function macHelperServices(
  { runtime, folders, settings }: Pick<HostCore, 'runtime' | 'folders' | 'settings'>,
  experiments: Accounts['experiments'],
  telemetry: Telemetry,
): HostArea['handlers'] {
  const access: HelperAccess = {
    installDir: getSidecarInstallDir(folders.userData),
    isHelperPresent: () =>
      runtime.facts.platform === 'darwin' && locateMacHelper(ownSurroundings()) !== undefined,
    openUrl: (url) => runtime.system.openUrl(url),
    observe: (report) =>
      telemetry.record(DESKTOP_SIDECAR_LAUNCH_EVENT, report.outcome === 'ok' ? 'info' : 'warn', {
        ...report,
        caller: brandLiteralEnum(report.caller),
        op: brandLiteralEnum(report.op),
        outcome: brandLiteralEnum(report.outcome),
        reason: report.outcome === 'failed' ? boundedTelemetryToken(report.reason) : undefined,
      }),
  };
  const isEnabled = () => experiments.checkFeatureGate('tamb_enable_local_cua', { disableExposureLog: true });
  return [
    deviceToolPermissionHandlers(access, settings),
    messagesPermissionHandlers(access),
    computerUsePermissionHandlers(access, { isEnabled }),
  ];
}
