import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import type { ToolPermissions } from '../../../foundation/model/connectors/toolPermissions.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { AccountHostSettings } from '../../accounts/host-settings/boxHostSettings.ts';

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

/** The box's answer. The box belongs to others too, so each member is checked where it is used. */
export type BoxHostSettings = AccountHostSettings & Readonly<Record<string, unknown>>;

export const textsOf = (value: unknown): Record<string, string> =>
  entriesOf(value, (text): text is string => typeof text === 'string');

export const textListsOf = (value: unknown): Record<string, string[]> => entriesOf(value, isStringArray);

const entriesOf = <Value>(record: unknown, accepts: (value: unknown) => value is Value) =>
  Object.fromEntries(
    Object.entries(isUnknownRecord(record) ? record : {}).filter((entry): entry is [string, Value] =>
      accepts(entry[1]),
    ),
  );
