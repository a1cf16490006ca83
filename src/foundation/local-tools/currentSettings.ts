import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../attemptSync.ts';
import { isMissingPathError } from '../errors/errorCause.ts';
import {
  LOCAL_TOOL_PERMISSIONS,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../model/settings/localToolPermission.ts';
import { parseJsonOrUndefined } from '../validate/json.ts';
import { oneOf } from '../validate/payload.ts';
import { rpcBoolean, rpcLiteral, rpcObject, rpcOptional, rpcRecord, rpcString } from '../validate/rpcValidator.ts';
import type { LocalToolSettings } from './decideUse.ts';

const permission = rpcOptional(oneOf('local tool permission', LOCAL_TOOL_PERMISSIONS));
const ofAccount = { localToolPermission: permission, localToolPermissionCeiling: permission };

/** The active account's settings stand at the top level of the file, the others' under their scopes. */
const settingsFile = rpcObject({
  version: rpcOptional(rpcLiteral(1)),
  messagesEnabled: rpcOptional(rpcBoolean()),
  activeAccountScope: rpcOptional(rpcString()),
  accountScopes: rpcOptional(rpcRecord(rpcObject(ofAccount))),
  ...ofAccount,
});

const UNSET: LocalToolSettings = { permission: TAMB_DEFAULT_LOCAL_TOOL_PERMISSION, messagesEnabled: false };
const FORBIDDEN: LocalToolSettings = { permission: 'never', ceiling: 'never', messagesEnabled: false };

/** What the host's settings file says now of one account. A file that can't be read may have forbidden anything. */
export function readCurrentLocalToolSettings(userData: string, accountScope: string): LocalToolSettings {
  const text = attemptSync(() => readFileSync(join(userData, 'settings.json'), 'utf8'));
  if (!text.ok) return isMissingPathError(text.error) ? UNSET : FORBIDDEN;
  const checked = settingsFile.check(parseJsonOrUndefined(text.value), []);
  if (!checked.ok) return FORBIDDEN;
  const { activeAccountScope, accountScopes = {}, messagesEnabled = false } = checked.value;
  const account =
    activeAccountScope === accountScope ? checked.value : new Map(Object.entries(accountScopes)).get(accountScope);
  return {
    permission: account?.localToolPermission ?? UNSET.permission,
    ceiling: account?.localToolPermissionCeiling,
    messagesEnabled,
  };
}
