import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../attemptSync.ts';
import { isMissingPathError } from '../errors/errorCause.ts';
import {
  LOCAL_TOOL_PERMISSIONS,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../model/settings/localToolPermission.ts';
import { parseJsonOrUndefined } from '../validate/json.ts';
import { oneOf } from '../validate/payload.ts';
import {
  type Checked,
  rpcBoolean,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
} from '../validate/rpcValidator.ts';
import type { LocalToolSettings } from './decideUse.ts';

const permission = rpcOptional(oneOf('local tool permission', LOCAL_TOOL_PERMISSIONS));
const ofAccount = { localToolPermission: permission, localToolPermissionCeiling: permission };

/** The active account's settings stand at the top level of the file, the others' under their scopes. */
const settingsFile = rpcObject({
  version: rpcOptional(rpcLiteral(1)),
  messagesEnabled: rpcOptional(rpcBoolean()),
  messagesReadEnabled: rpcOptional(rpcBoolean()),
  messagesSendEnabled: rpcOptional(rpcBoolean()),
  macMailSendEnabled: rpcOptional(rpcBoolean()),
  activeAccountScope: rpcOptional(rpcString()),
  accountScopes: rpcOptional(rpcRecord(rpcObject(ofAccount))),
  ...ofAccount,
});

const FORBIDDEN: LocalToolSettings = { permission: 'never', ceiling: 'never', messagesEnabled: false };

/** Undefined when the file can't be read: it may have forbidden anything. */
function readSettingsFile(userData: string): Checked<typeof settingsFile> | undefined {
  const text = attemptSync(() => readFileSync(join(userData, 'settings.json'), 'utf8'));
  if (!text.ok) return isMissingPathError(text.error) ? {} : undefined;
  const checked = settingsFile.check(parseJsonOrUndefined(text.value), []);
  return checked.ok ? checked.value : undefined;
}

/** The switches for Messages and Mail, which hold for every account. */
export function readCurrentDeviceSwitches(userData: string) {
  const file = readSettingsFile(userData);
  if (!file) return { messages: { read: false, send: false }, macMailSend: false };
  const { messagesEnabled = false, messagesReadEnabled = true, messagesSendEnabled = true } = file;
  return {
    messages: { read: messagesEnabled && messagesReadEnabled, send: messagesEnabled && messagesSendEnabled },
    macMailSend: file.macMailSendEnabled ?? false,
  };
}

/** What the host's settings file says now of one account. */
export function readCurrentLocalToolSettings(userData: string, accountScope: string): LocalToolSettings {
  const file = readSettingsFile(userData);
  if (!file) return FORBIDDEN;
  const { activeAccountScope, accountScopes = {}, messagesEnabled = false } = file;
  const account =
    activeAccountScope === accountScope ? file : new Map(Object.entries(accountScopes)).get(accountScope);
  const {
    localToolPermission: chosen = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
    localToolPermissionCeiling: ceiling,
  } = account ?? {};
  return {
    permission: resolveTambLocalToolPermission(chosen, ceiling),
    ceiling,
    messagesEnabled,
  };
}
