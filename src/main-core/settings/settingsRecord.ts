import type { ParsedDurableFile } from '../../foundation/durable/durableFile.ts';
import { isTambLocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import { SidebarSectionsModel } from '../../foundation/model/bots/sidebarSections.ts';
import type { StoredToolPermissions } from '../../foundation/model/connectors/toolPermissions.ts';
import { payloadMapped, payloadMatching } from '../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type CheckedRecord,
  rpcArray,
  rpcBoolean,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
  type RpcValidator,
} from '../../foundation/validate/rpcValidator.ts';
import {
  notificationPreferences,
  reviewInstructions,
  themePreference,
} from '../../contracts/host/desktopSettings.ts';

const VERSION = 1;

const flag = rpcOptional(rpcBoolean());
const text = rpcOptional(rpcString());
const texts = rpcRecord(rpcString());
const distinctTexts = payloadMapped(rpcArray(rpcString()), (values) => [...new Set(values)]);
const localToolPermission = payloadMatching('local tool permission', isTambLocalToolPermission);
const record = payloadMatching('record', isUnknownRecord);
const primitive = payloadMatching(
  'primitive value',
  (value): value is string | number | boolean | null => value === null || typeof value !== 'object',
);

/** Each account has its own. The active account's are at the top level of the file. */
const accountFields = {
  mcpBoxServers: rpcOptional(distinctTexts),
  mcpCustomInstructions: rpcOptional(texts),
  mcpCustomInstructionsByServerId: rpcOptional(texts),
  mcpDisabledToolsByServerId: rpcOptional(rpcRecord(distinctTexts)),
  toolPermissions: rpcOptional(
    payloadMatching(
      'tool permissions',
      (value): value is StoredToolPermissions => isUnknownRecord(value) && isUnknownRecord(value.scopes),
    ),
  ),
  /** The settings that the box last took. They show which side has changed since. */
  mcpSettingsInBox: rpcOptional(
    rpcObject({ instructions: texts, disabledTools: rpcRecord(distinctTexts), scopes: record }),
  ),
  /** Whether plugins have been added for the connectors that the account had without them. */
  mcpPluginsBackfilled: flag,
  selectedTeam: rpcOptional(record),
  autoReviewInstructions: rpcOptional(reviewInstructions),
  userTimeZoneOverride: text,
  /** The time zone that the box last took, or "" for none. A different choice is newer than the backend's. */
  userTimeZoneOverrideInBox: text,
  pinnedAgentIds: rpcOptional(distinctTexts),
  /** The Bot that stands on the desktop. */
  mountedAgentId: text,
  sidebarSections: rpcOptional(
    payloadMapped(
      rpcArray(
        rpcObject({ id: rpcString(), name: rpcString(), agentIds: rpcArray(rpcString()), isCollapsed: flag }),
      ),
      (sections) => SidebarSectionsModel.carryFolds({ sections }),
    ),
  ),
  computerUseModel: rpcOptional(
    rpcObject({
      modelId: rpcString(),
      maxMode: rpcBoolean(),
      parameters: rpcArray(rpcObject({ id: rpcString(), value: rpcString() })),
    }),
  ),
  localToolPermission: rpcOptional(localToolPermission),
  localToolPermissionCeiling: rpcOptional(localToolPermission),
  localToolPermissionByMachineId: rpcOptional(rpcRecord(localToolPermission)),
  localEgressMode: rpcOptional(rpcLiteral('always_on')),
  localEgressAllowed: flag,
  boxRosterCensus: rpcOptional(primitive),
};

const accountSettings = rpcObject(accountFields);
export type AccountSettings = CheckedRecord<typeof accountFields>;

const fields = {
  hasSeenOnboarding: flag,
  hasSeenOnboardingAccountScope: text,
  autoUpdateWhenIdle: flag,
  egressTunnelEnabled: flag,
  egressTunnelPreference: flag,
  egressTunnelCommittedBoxUrls: rpcOptional(rpcArray(rpcString())),
  webauthnProxyEnabled: flag,
  botColorInChatEnabled: flag,
  botColorInChatPreference: flag,
  messagesEnabled: flag,
  messagesReadEnabled: flag,
  messagesSendEnabled: flag,
  macMailSendEnabled: flag,
  hardwareAccelerationEnabled: flag,
  isSpellCheckEnabled: flag,
  /** Text, since a later build may know more tracks and languages than this one. */
  updateTrackOverride: text,
  languagePreference: text,
  themePreference: rpcOptional(themePreference),
  notifications: rpcOptional(record),
  desktopNotificationPreferences: rpcOptional(notificationPreferences),
  userTimeZone: text,
  activeAccountScope: text,
  ...accountFields,
  accountScopes: rpcOptional(rpcRecord(accountSettings)),
};
const validator: RpcValidator<CheckedRecord<typeof fields>> = rpcObject(fields);

/** Written into every file, so that somebody who looks into it finds them. */
const defaults = {
  version: VERSION,
  mcpBoxServers: [] as string[],
  autoUpdateWhenIdle: true,
  egressTunnelEnabled: false,
  webauthnProxyEnabled: true,
  botColorInChatEnabled: false,
  messagesEnabled: false,
  messagesReadEnabled: true,
  messagesSendEnabled: true,
  macMailSendEnabled: false,
  mcpCustomInstructions: {} as Record<string, string>,
  mcpCustomInstructionsByServerId: {} as Record<string, string>,
  mcpDisabledToolsByServerId: {} as Record<string, string[]>,
  accountScopes: {} as Record<string, AccountSettings>,
};

export type SettingsRecord = typeof defaults & Omit<CheckedRecord<typeof fields>, keyof typeof defaults>;

export const defaultSettings: SettingsRecord = defaults;

/** Throws on a damaged text. One malformed member spoils the whole: its default could allow what the user forbade. */
export function parseSettings(text: string): ParsedDurableFile<SettingsRecord> {
  const stored: unknown = JSON.parse(text);
  const version = isUnknownRecord(stored) ? (stored.version ?? VERSION) : VERSION;
  if (typeof version !== 'number') throw new TypeError('settings version is not a number');
  if (version !== VERSION) return { kind: 'unsupported-version', version };
  return { kind: 'ok', value: checkSettings(stored) };
}

/** Goes through the same check as a reading, so that no write can make the file unreadable. */
export const formatSettings = (settings: SettingsRecord): string =>
  `${JSON.stringify(checkSettings(settings), null, 2)}\n`;

export const accountSettingsOf = (settings: SettingsRecord): AccountSettings =>
  Object.fromEntries(Object.entries(settings).filter(([name]) => Object.hasOwn(accountFields, name)));

/** What the account's settings lack falls back to the defaults. */
export const withAccountSettings = (settings: SettingsRecord, account: AccountSettings): SettingsRecord => ({
  ...defaults,
  ...Object.fromEntries(Object.entries(settings).filter(([name]) => !Object.hasOwn(accountFields, name))),
  ...account,
});

function checkSettings(value: unknown): SettingsRecord {
  const result = validator.check(value, []);
  if (!result.ok)
    throw new TypeError(
      `settings ${result.path.join('.')} must be ${result.expected}, got ${result.received}`,
    );
  return { ...defaults, ...result.value };
}
