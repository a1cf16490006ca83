import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { TOOL_PERMISSION_LEVELS } from '../../foundation/model/connectors/toolPermissions.ts';
import { LOCAL_TOOL_PERMISSIONS } from '../../foundation/model/settings/localToolPermission.ts';
import {
  agentId,
  choice,
  flag,
  nonEmptyText,
  positiveInteger,
  text,
} from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import {
  type Checked,
  type CheckedRecord,
  type RpcValidator,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../foundation/validate/rpcValidator.ts';
import { reviewInstructions } from '../host/desktopSettings.ts';
import { sidebarSection } from '../host/methods/cartAndPins.ts';

const accountScope = payloadMatching(
  'account scope',
  (value): value is AccountScope => typeof value === 'string' && value !== '',
);
const texts: RpcValidator<readonly string[]> = rpcArray(text);
const toolPermission = choice(...TOOL_PERMISSION_LEVELS);
const localToolPermission = choice(...LOCAL_TOOL_PERMISSIONS);

const accountFields = {
  hasSeenOnboarding: rpcOptional(rpcNullable(flag)),
  /** Account that has seen the onboarding, since a box outlives the sign-in. */
  hasSeenOnboardingAccountScope: rpcOptional(rpcNullable(accountScope)),
  messagesEnabled: rpcOptional(flag),
  selectedTeam: rpcOptional(rpcNullable(rpcObject({ teamId: positiveInteger, accountScope }))),
};
/** What the account's part of the host keeps in the settings of the user's box. */
export type AccountHostSettings = CheckedRecord<typeof accountFields>;

/** What the host writes into the settings of the user's box. Whatever isn't named here never gets there. */
export const hostSettingsPatch = rpcObject({
  ...accountFields,
  mcpCustomInstructionsAccountScope: rpcOptional(rpcNullable(accountScope)),
  /** By the servers' display names, for a box that knows no others. */
  mcpCustomInstructions: rpcOptional(rpcRecord(text)),
  mcpCustomInstructionsByServerId: rpcOptional(rpcRecord(text)),
  mcpDisabledToolsByServerId: rpcOptional(rpcRecord(texts)),
  toolPermissions: rpcOptional(
    rpcObject({
      scopes: rpcRecord(
        rpcObject({
          tools: rpcRecord(toolPermission),
          reads: rpcOptional(toolPermission),
          writes: rpcOptional(toolPermission),
        }),
      ),
    }),
  ),
  webauthnProxyEnabled: rpcOptional(flag),
  autoReviewInstructions: rpcOptional(reviewInstructions),
  localToolPermission: rpcOptional(localToolPermission),
  localToolPermissionMachineId: rpcOptional(nonEmptyText),
  localToolPermissionByMachineId: rpcOptional(rpcRecord(localToolPermission)),
  pinnedAgentIds: rpcOptional(rpcArray(agentId)),
  sidebarSections: rpcOptional(rpcArray(sidebarSection)),
  userTimeZone: rpcOptional(text),
  /** Empty for none. */
  userTimeZoneOverride: rpcOptional(text),
});
export type HostSettingsPatch = Checked<typeof hostSettingsPatch>;

/** The box's answer. The box belongs to others too, so each member is checked where it is used. */
export type BoxHostSettings = AccountHostSettings & Readonly<Record<string, unknown>>;
