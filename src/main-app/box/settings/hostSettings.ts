import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import type { ToolPermissions } from '../../../foundation/model/connectors/toolPermissions.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';

/** What the host writes into the settings that the user's box keeps. */
export interface HostSettingsPatch extends AccountHostSettings {
  mcpCustomInstructionsAccountScope?: AccountScope | null;
  /** Earlier builds kept them by the server's shown name. Nobody reads these any more. */
  mcpCustomInstructions?: Record<never, never>;
  mcpCustomInstructionsByServerId?: Readonly<Record<string, string>>;
  mcpDisabledToolsByServerId?: Readonly<Record<string, readonly string[]>>;
  toolPermissions?: ToolPermissions;
  webauthnProxyEnabled?: boolean;
  autoReviewInstructions?: ReviewInstructions;
  localToolPermission?: LocalToolPermission;
  localToolPermissionMachineId?: string;
  localToolPermissionByMachineId?: Readonly<Record<string, LocalToolPermission>>;
}

export const textListsOf = (value: unknown): Record<string, string[]> =>
  Object.fromEntries(
    Object.entries(isUnknownRecord(value) ? value : {}).filter((entry): entry is [string, string[]] =>
      isStringArray(entry[1]),
    ),
  );
