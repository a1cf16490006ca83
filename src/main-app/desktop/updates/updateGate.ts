import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import type { UpdateDisabledReason } from '../../../foundation/errors/updateDisabledError.ts';
import type { DesktopEnvironment } from '../../../main-core/environment/desktopEnvironment.ts';
import type { LinuxInstallKind } from '../../../main-core/environment/installKind.ts';

export interface UpdateGateFacts {
  environment: Pick<DesktopEnvironment, 'updatesDisabled' | 'labBuild' | 'updateFeedBaseUrl'>;
  facts: Pick<Facts, 'platform' | 'isPackaged'>;
  linuxInstallKind: LinuxInstallKind | null;
  /** Whether the running AppImage lies where the app may put another in its place. */
  canReplaceAppImage: boolean;
}

/** Why this app neither looks for updates nor applies any, or null when it does. */
export function computeUpdateGateLive(gate: UpdateGateFacts): UpdateDisabledReason | null {
  const { environment, facts, linuxInstallKind, canReplaceAppImage } = gate;
  if (environment.updatesDisabled) return 'disabled-by-env';
  if (environment.labBuild) return 'lab-build';
  if (!facts.isPackaged && !environment.updateFeedBaseUrl) return 'not-packaged';
  if (facts.platform !== 'linux') return null;
  switch (linuxInstallKind?.kind) {
    // Its updates come from the package manager, and the app says when there are any.
    case 'package-managed':
      return null;
    case 'appimage':
      return canReplaceAppImage ? null : 'unsupported-platform';
    default:
      return 'unsupported-platform';
  }
}
